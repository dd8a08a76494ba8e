import { expect, test } from 'vitest'
import {
  defaultServiceId,
  orderServiceId,
  quickOrderTotal,
  serviceCompanionOptions,
  teammateServiceId,
} from './quickOrder'

test.each([
  [30, [{ price: 0 }, { price: 40 }], 2, 200],
  [30, [{}], 1, 60],
  [-5, [], 2, 0],
])('%d with the teammates %o, %d times, costs %d', (price, teammates, quantity, total) =>
  expect(quickOrderTotal(price, teammates, quantity)).toBe(total),
)

test.each([
  [[{ id: 3 }, { id: 12 }], [{ id: 3, name: '三陪', count: 3 }]],
  [[{ id: '2', name: '双人', count: 3 }], [{ id: 2, name: '双人', count: 3 }]],
  [[{ id: 12 }], [{ id: 1, name: '单陪', count: 1 }]],
])('a service for %o is ordered as %o', (companion, options) =>
  expect(serviceCompanionOptions({ id: 1, companion })).toEqual(options),
)

test.each([
  [{ id: 5, club_service_id: 40 }, undefined, 40, 40],
  [{ id: 5 }, undefined, 5, 0],
  [{ id: 5, club_service_id: 40 }, { id: 6, club_service_id: 41 }, 6, 41],
  [{ id: 5, club_service_id: 40 }, { id: 6 }, 6, 40],
  [undefined, undefined, 0, 0],
])(
  'of the skill %o the service %o is ordered as %d, with teammates of %d',
  (skill, service, ...ids) =>
    expect([orderServiceId(skill, service), teammateServiceId(skill, service)]).toEqual(ids),
)

test('first the service is chosen that the card shows', () => {
  const services = [
    { id: 6, club_service_id: 41 },
    { id: 7, club_service_id: 42 },
  ]
  expect(defaultServiceId({ id: 5, club_service_id: 42, services })).toBe(7)
  expect(defaultServiceId({ id: 5, club_service_id: 1, services })).toBe(6)
  expect(defaultServiceId({ id: 5, services: [] })).toBeUndefined()
})
