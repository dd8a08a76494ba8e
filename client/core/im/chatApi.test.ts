import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildSettings } from '../../../shared/buildSettings'
import { localSettings } from '../../../standins/platform/localSettings'
import { type Platform, startPlatform } from '../../../standins/platform/server'
import { setAuthToken } from '../http/request'
import { getPrivateMessageList, getRoomMessageList, recallRoomMessage } from './chatApi'

let platform: Platform

beforeAll(async () => {
  platform = await startPlatform()
  Object.assign(buildSettings, localSettings(platform.url))
  setAuthToken(platform.control.signIn({ uid: 10001 }).token)
})
afterAll(() => platform.close())

test('a private history comes in pages, newest first', async () => {
  const first = await getPrivateMessageList({ target_uid: 10002, page: 1, size: 2 })
  const second = await getPrivateMessageList({ target_uid: 10002, page: 2, size: 2 })
  expect(first.total).toBe(5)
  const numbers = [...first.list, ...second.list].map((row) => (row as { id: number }).id)
  expect(numbers).toEqual([...numbers].sort((one, other) => other - one))
})

test("a recalled message leaves the room's history", async () => {
  const post = (text: string) => platform.control.post({ group: 'room-101', from: 't_10001', text })
  post('first')
  post('second')
  const query = { room_id: 101, page: 1, size: 10 }
  const { list } = await getRoomMessageList(query)
  expect(list).toMatchObject([{ content: 'second' }, { content: 'first' }])
  await recallRoomMessage({ room_id: 101, msg_id: (list[0] as { id: number }).id })
  expect(await getRoomMessageList(query)).toMatchObject({ total: 1, list: [{ content: 'first' }] })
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
