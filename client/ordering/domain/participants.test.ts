import { expect, test } from 'vitest'
import { buildDispatchParticipants } from './participants'

test('teammates follow their talent, and nobody serves twice', () => {
  const list = [
    { talent_uid: 3, nickname: '遥', price: 70 },
    { talent_uid: 4, price: 0 },
  ]
  const participants = buildDispatchParticipants({
    talents: [
      { talentUid: 1, nickname: '辰', price: 0 },
      { talentUid: 2, price: 50, addPrice: 5 },
    ],
    teammatePicks: new Map([
      [1, { list, selectedUids: new Set([3, 0]) }],
      [2, { list, selectedUids: new Set([3, 4, 1]) }],
    ]),
    fallbackUnitPrice: 30,
    addPrice: 10,
  })
  expect(participants).toEqual([
    { uid: 1, name: '辰', basePrice: 30, unitPrice: 40 },
    { uid: 3, name: '遥', basePrice: 70, unitPrice: 80 },
    { uid: 2, name: '用户 2', basePrice: 50, unitPrice: 55 },
    { uid: 4, name: '用户 4', basePrice: 50, unitPrice: 55 },
  ])
})
