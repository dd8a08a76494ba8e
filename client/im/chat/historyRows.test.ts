import { expect, test } from 'vitest'
import type { MessageContent } from '../model/chatTypes'
import { mapHistoryContent } from './contents'
import { mapHistoryRows } from './historyRows'

const text = (words: string): MessageContent => ({ type: 'text', text: words })
const image = { type: 'image', url: 'https://a/1.png', alt: '图片消息' } as const
const unsupported = { type: 'unsupported' } as const
const sizes = [
  { Type: 0, URL: 'https://a/0.png' },
  { Type: 1, URL: 'blob:x' },
  { Type: 2, URL: 'https://a/1.png', Width: 80, Height: 60 },
]

test.each<[kind: number, content: unknown, MessageContent]>([
  [1, ' 早 ', text(' 早 ')],
  // A red heart, as clients write it.
  [1, '[2764]', text('[2764]')],
  [1, 'notes.svg', text('notes.svg')],
  [1, { text: '早' }, text('早')],
  [1, { a: 1 }, text('{"a":1}')],
  [1, { type: 'talent_card', id: 1 }, unsupported],
  [1, { type: 'order_room_invite', title: '小队' }, unsupported],
  [
    1,
    { type: 'order_room_invite', room_id: 3, order_no: 'N1', title: '小队' },
    expect.objectContaining({ type: 'card', title: '小队' }),
  ],
  [1, { ImageInfoArray: sizes }, { ...image, width: 80, height: 60, remoteUrl: 'https://a/0.png' }],
  [1, '[dice-4]', { type: 'sticker', kind: 'dice', value: '4', animate: false }],
  [2, 'https://a/1.png', image],
  [2, { url: 'https://a/1.png' }, image],
  [2, '图', text('图')],
  [2, { ImageFormat: 255, ImageInfoArray: [] }, unsupported],
  [
    4,
    { MsgContent: { VideoUrl: 'https://a/1.mp4', VideoSecond: 7.6 } },
    { type: 'video', url: 'https://a/1.mp4', duration: 8 },
  ],
  [4, '视频', unsupported],
  [5, '', { type: 'file', name: '文件' }],
  [5, { FileName: 'a.zip', Size: 3 }, { type: 'file', name: 'a.zip', size: 3 }],
  [6, { desc: '江边' }, { type: 'location', title: '江边', address: '江边' }],
  [7, '?', { type: 'emoji-unsupported' }],
  [
    7,
    { MsgType: 'TIMFaceElem', MsgContent: { Index: 3, Data: 'x' } },
    { type: 'emoji-unsupported' },
  ],
  [
    7,
    [
      { MsgType: 'TIMTextElem' },
      { MsgType: 'TIMFaceElem', MsgContent: { Index: 1, Data: '[rps-rock]' } },
    ],
    { type: 'sticker', kind: 'rps', value: 'rock', animate: false },
  ],
  [
    9,
    { url: 'https://a/1.mp3' },
    { type: 'audio', url: 'https://a/1.mp3', duration: 1, label: '语音消息' },
  ],
])('a row of kind %i with %j shows %o', (kind, content, shown) => {
  const written = typeof content === 'string' ? content : JSON.stringify(content)
  expect(mapHistoryContent(written, kind)).toEqual(shown)
})

test('a page begins with its oldest message, without signals and repeats', () => {
  const signal = JSON.stringify({ type: 'voice_seat_audio', mic: true })
  const rows = [
    { id: 14, msg_type: 3, content: '今晚九点试麦' },
    { id: 13, content: 666, im_msg_seq: 0 },
    { id: 12, content: '二', im_msg_seq: '8', from_uid: 5 },
    { id: 11, content: signal, im_msg_seq: 7 },
    { id: 11, content: JSON.stringify({ type: 'cs_order_confirm' }), im_msg_seq: 6 },
    { id: 10, content: '无', im_msg_seq: 0 },
    { id: 9, content: '一', im_msg_seq: 8, uid: 7, from_uid: 5, role: 2, nickname: ' ' },
    null,
  ]
  const [none, first, ...rest] = mapHistoryRows(rows, [])
  expect(rest[0]).toMatchObject({ message: { content: text('666') } })
  expect([none, ...rest].map((item) => item?.id)).toEqual([
    'room-msg-10',
    'room-msg-13',
    'system-14',
  ])
  expect(first).toMatchObject({
    id: 'room-msg-9',
    message: {
      rawId: 9,
      imMsgSeq: 8,
      member: { id: 't_5', uid: 5, name: '用户 5', role: '管理员', roleLevel: 2 },
    },
  })
})
