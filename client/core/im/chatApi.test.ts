import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '../api/testing/localPlatform'
import {
  deleteRoomMessage,
  getPrivateMessageList,
  getPrivateMessagePermission,
  getRoomMessageList,
  recallRoomMessage,
} from './chatApi'

const platform = await openPlatform()
const { as, sends } = checkCalls(platform)
as(people.customer)

test('a private history comes in pages, newest first', async () => {
  const first = await getPrivateMessageList({ target_uid: 10002, page: 1, size: 2 })
  const second = await getPrivateMessageList({ target_uid: 10002, page: 2, size: 2 })
  const numbers = [...first.list, ...second.list].map((row) => (row as { id: number }).id)
  expect(numbers).toHaveLength(4)
  expect(numbers).toEqual([...numbers].sort((one, other) => other - one))
})

test("recalled and deleted messages leave the room's history", async () => {
  const post = (text: string) => platform.control.post({ group: 'room-103', from: 't_10001', text })
  for (const text of ['first', 'second', 'third']) post(text)
  const query = { room_id: 103, page: 1, size: 10 }
  const { list } = await getRoomMessageList(query)
  expect(list).toMatchObject([{ content: 'third' }, { content: 'second' }, { content: 'first' }])

  const [third, second] = list.map((row) => ({ room_id: 103, msg_id: (row as { id: number }).id }))
  if (!second || !third) throw new Error('The history is shorter than it was')
  await sends(recallRoomMessage(third), 'POST /chat/recallMsg', third)
  await sends(deleteRoomMessage(second), 'POST /chat/deleteMsg', second)
  expect(await getRoomMessageList(query)).toMatchObject({ total: 1, list: [{ content: 'first' }] })
})

test('the platform says whether a user may be written to', async () => {
  const call = getPrivateMessagePermission(people.talent)
  const wire = { target_uid: people.talent }
  expect(await sends(call, 'GET /chat/canSendPrivateMsg', wire)).toMatchObject({ can_send: true })
})

test.each([
  [[7, 8, 9], { total: 3, list: [7, 8, 9] }],
  [{ list: [7, 8, 9] }, { total: 0, list: [7, 8, 9] }],
  [{ total: '12' }, { total: 12, list: [] }],
  [null, { total: 0, list: [] }],
])('%o is read as %o', async (data, history) => {
  platform.control.break({ path: '/chat/roomMsgList', times: 1, code: 0, data })
  expect(await getRoomMessageList({ room_id: 101, page: 1, size: 10 })).toEqual(history)
})
