import { expect, test } from 'vitest'
import type { ChatMessage, MessageContent, MessageQuote } from '../model/chatTypes'
import {
  buildMessageQuote,
  quoteAuthorLabel,
  quoteDisplayText,
  resolveQuotedMessage,
  truncateQuoteAuthor,
} from './quotes'

const messageOf = (id: string, content: MessageContent, uid = 10002): ChatMessage => ({
  id,
  member: { id: `t_${uid}`, uid, name: ' 星野辰 ', role: '', avatar: '', presence: 'online' },
  content,
})
const textOf = (text: string): MessageContent => ({ type: 'text', text })
const audio = { type: 'audio', url: 'blob:1', label: '' } as const

test.each<[MessageContent, Partial<MessageQuote> | undefined]>([
  [textOf(' 早 '), { type: 'text', text: '早' }],
  [
    { type: 'image', url: 'blob:1', alt: '' },
    { type: 'image', text: '[图片]' },
  ],
  [
    { type: 'image', url: 'blob:1', remoteUrl: 'https://a/1.png', alt: '' },
    { type: 'image', text: '[图片]', imageUrl: 'https://a/1.png' },
  ],
  [
    { type: 'image', url: 'https://a/small.png', remoteUrl: 'https://a/1.png', alt: '' },
    { type: 'image', text: '[图片]', imageUrl: 'https://a/small.png' },
  ],
  [
    { ...audio, duration: 2.4 },
    { type: 'audio', text: '[语音]', audioDuration: 2400 },
  ],
  [
    { ...audio, duration: 0.2 },
    { type: 'audio', text: '[语音]', audioDuration: 1000 },
  ],
  [
    { type: 'sticker', kind: 'dice', value: '4', animate: true },
    { type: 'face', text: '[表情]', faceIndex: 1, faceData: '[dice-4]' },
  ],
  [{ type: 'unsupported' }, undefined],
])('%o is quoted as %o', (content, quoted) => {
  const sender = { id: 'm', uid: 't_10002', user: '星野辰' }
  expect(buildMessageQuote(messageOf('m', content))).toEqual(quoted && { ...sender, ...quoted })
})

const long = '今晚九点，冰湖杯选拔赛，报名的提前进房试麦'
const messages = [
  messageOf('picture', { type: 'image', url: '', alt: '' }),
  messageOf('other', textOf(long), 10003),
  messageOf('long', textOf(long)),
  messageOf('lines', textOf('一\n  二')),
]

test.each([
  [{ id: 'picture', text: '[图片]', type: 'image' }, 'picture'],
  [{ id: 'gone', text: '[图片]', type: 'image' }, undefined],
  [{ id: 'gone', text: '一 二' }, 'lines'],
  [{ id: 'gone', text: `${long.slice(0, 14)} …` }, 'long'],
  [{ id: 'gone', text: `${long.slice(0, 14)}…`, uid: '' }, 'other'],
  [{ id: 'gone', text: '…' }, undefined],
] as const)('the quote %o is of the message %s', (part, id) => {
  const quote = { uid: 'dev_t_10002', user: '', type: 'text', ...part } as const
  expect(resolveQuotedMessage(quote, messages)?.id).toBe(id)
})

test('a quote is shown with its author, and in full where it is at hand', () => {
  const quote: MessageQuote = { id: '', uid: 'dev_t_7', user: ' ', text: '今…', type: 'text' }
  expect([quoteAuthorLabel(quote, ['t_7']), quoteAuthorLabel(quote, ['t_8'])]).toEqual([
    '我',
    '消息',
  ])
  expect(truncateQuoteAuthor('🦌🦌🦌🦌🦌🦌🦌🦌')).toBe('🦌🦌🦌🦌🦌🦌🦌🦌')
  expect(truncateQuoteAuthor('🦌🦌🦌🦌🦌🦌🦌🦌🦌')).toBe('🦌🦌🦌🦌🦌🦌🦌🦌…')
  expect([quoteDisplayText(quote, messages[2]), quoteDisplayText(quote)]).toEqual([long, '今…'])
})
