import { expect, test } from 'vitest'
import { watchEffect } from 'vue'
import { type EntranceEffectItem, useChannelEffectQueues, useEffectQueue } from './effectQueue'
import type { GiftEffectItem } from './giftEffectItem'
import { useGiftEffectQueue } from './giftQueue'

const gift = (id: string, ts = 0): GiftEffectItem => ({
  id,
  url: 'a',
  ts,
  playMode: 'normal',
  tip: { senderName: '', receiverName: '', giftName: '', quantity: 1 },
})
const idsOf = ({ items }: { items: { value: { id: string }[] } }) =>
  items.value.map(({ id }) => id).join(' ')

test('of ten gifts at once the first plays and the last six wait', () => {
  const queue = useGiftEffectQueue()
  for (let ts = 1; ts <= 10; ts++) queue.enqueue(gift(`${ts}`, ts))
  expect(idsOf(queue)).toBe('1 5 6 7 8 9 10')
  queue.enqueue(gift('earlier', 0))
  expect(idsOf(queue)).toBe('earlier 5 6 7 8 9 10')
})

test('a gift with a known key plays once, one without a key always, one without a file never', () => {
  const queue = useGiftEffectQueue()
  for (const key of ['7', ' 7 ', '', undefined]) queue.enqueue(gift('a'), key)
  queue.enqueue({ ...gift('b'), url: ' ' }, '8')
  queue.enqueue(gift('c'), '8')
  expect(idsOf(queue)).toBe('a a a c')
  queue.reset()
  queue.enqueue(gift('a'), '7')
  expect(idsOf(queue)).toBe('a')
})

const arrival = (
  uid: number,
  priorityTs: number,
  kind: EntranceEffectItem['kind'] = 'entrance',
) => ({
  id: `${uid}`,
  uid,
  kind,
  url: 'a',
  priorityTs,
})

test('an earlier member goes before those who wait, not before the one who plays', () => {
  const { entrance, vehicle, enqueueBatch } = useChannelEffectQueues()
  enqueueBatch([arrival(1, 5), arrival(1, 5, 'vehicle')], 1)
  for (const [uid, ts] of [
    [2, 9],
    [3, 3],
    [2, 1],
  ] as const)
    enqueueBatch([arrival(uid, ts)], uid)
  expect([idsOf(entrance), idsOf(vehicle)]).toEqual(['1 3 2', '1'])
})

test('of many guests the last six wait, and none who has left', () => {
  const { entrance, enqueueBatch, dropWaiting } = useChannelEffectQueues()
  for (let uid = 1; uid <= 10; uid++) enqueueBatch([arrival(uid, uid)], uid)
  for (const uid of [1, 6]) dropWaiting(uid)
  expect(idsOf(entrance)).toBe('1 5 7 8 9 10')
})

test.each([
  [true, ''],
  [false, '1'],
])('whoever was seen comes again unless each is shown once (%s)', (sessionDedupe, expected) => {
  const queue = useEffectQueue({ sessionDedupe })
  queue.enqueueBatch([arrival(1, 0)], 1)
  queue.markPlayed(1)
  queue.advance()
  queue.enqueueBatch([arrival(1, 1)], 1)
  expect(idsOf(queue)).toBe(expected)
})

test('a member who looks different now goes on playing, and is drawn anew', () => {
  const queue = useEffectQueue()
  queue.enqueueBatch([arrival(1, 0)], 1)
  const playing = queue.current.value
  const drawn: unknown[] = []
  watchEffect(() => drawn.push(playing?.nickname), { flush: 'sync' })
  queue.refreshByUid(1, { nickname: '小满' })
  expect(queue.current.value).toBe(playing)
  expect(drawn).toEqual([undefined, '小满'])
})
