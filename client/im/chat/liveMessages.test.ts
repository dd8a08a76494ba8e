import { expect, test } from 'vitest'
import { identityKeysOf } from '@/client/core/im/roomIdentity'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { formatChatTime } from './chatTime'
import { mapGiftFeedItem, mapGroupTipNotices, mapImMessageToChatMessage } from './liveMessages'

const received = (more: Partial<NormalizedImMessage>): NormalizedImMessage => ({
  ID: 'm1',
  type: 'TIMTextElem',
  from: 't_2',
  isSelf: false,
  time: 1_709_600_820,
  sequence: 57,
  ...more,
})
const shown = (more: Partial<NormalizedImMessage>) =>
  mapImMessageToChatMessage(received(more), 't_1')
const signal = (data: object) => ({
  type: 'TIMCustomElem',
  payload: { data: JSON.stringify(data) },
})
const face = (index: number, data: string) => ({ type: 'TIMFaceElem', payload: { index, data } })
const invite = { type: 'order_room_invite', room_id: 3, order_no: 'N1', inviter_nickname: '小满' }

test.each([
  ['a text', { payload: { text: '@小 满\u00a0' } }, { type: 'text', text: '@小 满\u00a0' }],
  ['a sticker', face(1, '[dice-4]'), { type: 'sticker', kind: 'dice', value: '4', animate: true }],
  ['a sticker as text', { payload: { text: ' [rps-rock]' } }, { type: 'sticker', value: 'rock' }],
  ['an unknown face', face(3, '[dice-4]'), { type: 'emoji-unsupported' }],
  ['a lost file', { type: 'TIMSoundElem', payload: {} }, { type: 'unsupported' }],
  [
    'an invitation',
    signal(invite),
    { type: 'card', description: '小满 邀请你进入订单房间「订单房间」' },
  ],
  ['a broken invitation', signal({ ...invite, order_no: '' }), undefined],
  ['a signal', signal({ type: 'voice_room_update' }), undefined],
  ['nothing', { payload: { text: ' ' } }, undefined],
  ['a tip', { type: 'TIMGroupTipElem', payload: { text: '进群' } }, undefined],
  ['the service itself', { from: 'Administrator', payload: { text: '早' } }, undefined],
])('%s is shown as %o', (_, message, content) => {
  const chatMessage = shown(message)
  if (content) expect(chatMessage?.content).toMatchObject(content)
  else expect(chatMessage).toBeUndefined()
})

test('a sender is who the messaging service says, whatever the message claims', () => {
  const claim = { uid: 1, custom_id: 1, im_user_id: 't_1', user_id: 't_1', member_level: 4 }
  const cloudCustomData = JSON.stringify({ type: 'room_public_chat_sender', sender: claim })
  const { member } = shown({ from: 'dev_t_2', payload: { text: '早' }, cloudCustomData }) ?? {}
  expect(member).toMatchObject({ id: 'dev_t_2', uid: 2, imUserId: 'dev_t_2', memberLevel: 4 })
  expect([...identityKeysOf(member)].toSorted()).toEqual(['2', 'dev_t_2', 't_2'])
})

test('a room welcomes whoever joins, if it has words for it', () => {
  const tip = received({ type: 'TIMGroupTipElem', payload: { operationType: 1 } })
  expect(mapGroupTipNotices(tip, '')).toEqual([])
  expect(mapGroupTipNotices(received({}), '欢迎')).toEqual([])
  expect(mapGroupTipNotices(tip, '欢迎')).toMatchObject([
    { text: '欢迎', timestamp: 1_709_600_820_001 },
  ])
})

test('a gift is told under the number of its signal or of its message', () => {
  const gift = { gift: { gift_catalog_id: 3, name: '月灯' }, sender: {}, receiver: {}, quantity: 1 }
  const update = { type: 'voice_room_update', event: 'gift_send', data: gift, ts: 1_709_600_821 }
  const from = 'administrator'
  const told = (data: object) => mapGiftFeedItem(received({ from, ...signal(data) }))
  expect(told(update)).toEqual({
    type: 'gift',
    id: 'gift-57',
    gift,
    imMsgSeq: 57,
    timestamp: 1_709_600_821_000,
  })
  expect(told({ ...update, seq: 8 })?.id).toBe('gift-8')
  expect(told({ ...update, event: 'member_join' })).toBeUndefined()
})

test('a time of today needs no date', () => {
  const now = new Date()
  const clock = now.toTimeString().slice(0, 5)
  expect(formatChatTime(now.getTime())).toBe(clock)
  expect(formatChatTime(`${Math.floor(now.getTime() / 1000)}`)).toBe(clock)
  expect(formatChatTime(now.getTime() - 3 * 86_400_000)).toMatch(/^\d\d-\d\d \d\d:\d\d$/)
  expect([formatChatTime(''), formatChatTime(undefined)]).toEqual(['', ''])
})
