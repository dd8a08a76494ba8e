import { expect, test } from 'vitest'
import { requestIdOf, toTalentRequest } from './talentRequest'

test.each([
  [{ request_id: 9, id: 5 }, 9],
  [{ request_id: 0, id: 5 }, 0],
  [{ id: ' 5 ' }, 5],
  [{ request_id: -3 }, 0],
  [{}, 0],
])('the request id of %o is %d', (record, id) => expect(requestIdOf(record)).toBe(id))

test('a request is known by its own id, and has a buyer even when none is sent', () => {
  expect(toTalentRequest({ id: 0, request_id: 5 })).toBeUndefined()
  expect(toTalentRequest({ request_id: 5, talents: 'none' })).toMatchObject({
    id: 5,
    talents: [],
    companion_count: 1,
    buyer: { uid: 0, custom_id: '', nickname: '', avatar: '' },
  })
})
