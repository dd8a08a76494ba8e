import fc from 'fast-check'
import { expect, test } from 'vitest'
import type { MessageQuote, RoomMemberView } from '../model/chatTypes'
import { buildSenderCustomData, parseMessageQuote, readSenderCustomData } from './senderData'

const plain: RoomMemberView = {
  id: '1',
  uid: 1,
  imUserId: 't_1',
  name: '小满',
  role: '',
  avatar: '',
  presence: 'online',
}
const dressed = { ...plain, avatarFrameStatic: 'https://a/f.png', chatBubbleId: 'b1' }
const overdressed = { ...plain, avatarFrameStatic: `https://a/${'f'.repeat(1000)}` }
const quoteOf = (text: string): MessageQuote => ({
  id: 'm',
  uid: 't_2',
  user: '',
  text,
  type: 'text',
})
const mentioned = (count: number) => Array.from({ length: count }, (_, uid) => `t_${uid}`)

const [short, long] = [quoteOf('嗯'), quoteOf('长'.repeat(3000))]
const endless = { ...short, user: '名'.repeat(1000) }

test.each([
  [dressed, 3, short, 'looks mentions quote'],
  [overdressed, 0, undefined, ''],
  [overdressed, 3, short, 'mentions quote'],
  [dressed, 300, short, 'looks quote'],
  [dressed, 300, undefined, 'looks'],
  [dressed, 3, long, 'beginning'],
  [dressed, 3, endless, 'looks mentions'],
])('of %o with %i mentions and quote %o is sent: %s', (member, mentions, quote, kept) => {
  const written = buildSenderCustomData(member, mentioned(mentions), quote)
  expect(written.length).toBeLessThanOrEqual(1024)
  const sent = JSON.parse(written)
  expect(sent.sender).toMatchObject({ uid: 1, im_user_id: 't_1', is_dev: false })
  const parts = [
    sent.sender.avatar_frame_static && 'looks',
    sent.at_user_list && 'mentions',
    sent.quote && (sent.quote.text === quote?.text ? 'quote' : 'beginning'),
  ]
  expect(parts.filter(Boolean).join(' ')).toBe(kept)
  if (kept === 'beginning') expect(written.length).toBe(1024)
})

test('whatever somebody writes, the messaging service takes it, and quotes keep their beginning', () => {
  fc.assert(
    fc.property(
      fc.string({ unit: 'binary', maxLength: 3000, size: 'max' }),
      fc.nat(100),
      (text, mentions) => {
        const written = buildSenderCustomData(dressed, mentioned(mentions), quoteOf(text))
        expect(written.length).toBeLessThanOrEqual(1024)
        const quoted: string | undefined = JSON.parse(written).quote?.text
        expect(text.startsWith(quoted?.replace(/…$/, '') ?? '')).toBe(true)
      },
    ),
  )
})

test('looks are read, ids are not', () => {
  expect(readSenderCustomData(buildSenderCustomData({ ...dressed, memberLevel: 3 }))).toEqual({
    isDev: false,
    memberLevel: 3,
    avatarFrameStatic: 'https://a/f.png',
    chatBubbleId: 'b1',
  })
  expect(readSenderCustomData('{"type":"other","sender":{"is_dev":true}}')).toEqual({
    isDev: false,
  })
  expect(readSenderCustomData('no json')).toEqual({ isDev: false })
})

test.each([
  [
    { type: 'image', url: 'https://a/1.png' },
    { type: 'image', text: '[图片]', imageUrl: 'https://a/1.png' },
  ],
  [{ type: 'image' }, undefined],
  [
    { type: 'card', text: ' 早 ', uid: 't_1', timestamp: '5' },
    { type: 'text', text: '早', uid: 't_1', timestamp: 5 },
  ],
  [
    { type: 'audio', url: 'https://a/1.mp3', duration: 2400 },
    { type: 'audio', text: '[语音]', audioUrl: 'https://a/1.mp3', audioDuration: 2400 },
  ],
  [
    { type: 'face', faceIndex: 1, faceData: '[dice-4]' },
    { type: 'face', text: '[表情]', faceIndex: 1, faceData: '[dice-4]' },
  ],
])('the quote %o is read as %o', (quote, read) => {
  const empty = { id: '', uid: '', user: '' }
  expect(parseMessageQuote(JSON.stringify({ type: 'other', quote }))).toEqual(
    read && { ...empty, ...read },
  )
})
