/*
 * Describes what callers may expect of message records: how a raw one is normalized, which chat it
 * belongs to and what short text stands for it. The inputs mix field spellings such as Text and
 * text on purpose, since both have to be understood.
 */
import { expect, test } from 'vitest'
import {
  imMessagePreview,
  isMessageInConversation,
  isMessageInGroup,
  normalizeImMessage,
} from './messages'

test('the record that leaves the host holds only what the service said well', () => {
  const message = {
    ID: 'm1',
    From_Account: 't_5',
    flow: 'out',
    time: '12',
    sequence: 3,
    payload: {
      Text: 'hi',
      atUserList: ['', ' t_5 ', 7],
      ImageInfoArray: [{ imageUrl: '', URL: 'https://a/b.png', Width: 20, type: 1 }, 'x'],
    },
  }
  // The time '12' is dropped for being a text, and so are the mentions '' and 7. The empty
  // imageUrl gives way to URL, and the entry 'x' disappears.
  const normalized = normalizeImMessage(message)
  expect(normalized).toMatchObject({ ID: 'm1', from: 't_5', isSelf: true, sequence: 3 })
  expect(normalized.atUserList).toEqual(['t_5'])
  expect(normalized).not.toHaveProperty('time')
  expect(normalized.payload).toMatchObject({ text: 'hi', Text: 'hi' })
  expect(normalized.payload?.imageInfoArray).toEqual([
    { url: 'https://a/b.png', URL: 'https://a/b.png', width: 20, type: 1 },
  ])
})

test.each([
  [{ to: 'g1' }, true],
  [{ groupID: 'g1' }, true],
  [{ conversationID: 'GROUPg1' }, true],
  [{ to: 'g2', conversationID: 'GROUPg2' }, false],
])('%o is in the group: %o', (message, inGroup) => {
  expect(isMessageInGroup(message, ' g1 ')).toBe(inGroup)
  expect(isMessageInGroup({ to: '' }, ' ')).toBe(false)
})

// A conversationID outranks the sender: 't_5' writing in 'GROUPg1' is not part of the private chat
// with 5.
test.each([
  [{ conversationID: 'C2Cdev_t_5' }, true],
  [{ from: 't_5', to: 't_7' }, true],
  [{ from: 't_5', to: 'g1', conversationID: 'GROUPg1' }, false],
  [{ from: 't_7', to: 't_8' }, false],
])('%o is in the chat with 5: %o', (message, inChat) => {
  expect(isMessageInConversation(message, '5', 'C2C')).toBe(inChat)
})

// Being revoked wins over the text that is still in the payload.
test.each([
  [undefined, ''],
  [{ isRevoked: true, payload: { text: 'hi' } }, '消息已撤回'],
  [{ messageForShow: ' [语音] ' }, '[语音]'],
  [{ type: 'TIMImageElem' }, '[图片]'],
  [{ payload: { data: '{"type":"order_room_invite"}' } }, '[订单房邀请]'],
  [{ payload: { data: 'no json' } }, '[消息]'],
  [{ payload: { Text: ' hi ' } }, 'hi'],
])('%o previews as "%s"', (message, preview) => {
  expect(imMessagePreview(message)).toBe(preview)
})
