import { expect, test } from 'vitest'
import { openPlatform } from '@/client/core/api/testing/localPlatform'
import { searchUsersPaged } from './searchApi'

const platform = await openPlatform()

const users = [{ uid: '12.7', nickname: ' 鹿 ', club: { id: 0 } }, { uid: 0 }, { uid: 'a' }, null]
const found = { uid: 12, nickname: '鹿', avatar: '', level: undefined, club: undefined }

test.each([
  [users, 1],
  [{ total: 30, list: users }, 30],
  [{ list: users }, 0],
])('only users who have a profile are found', async (data, total) => {
  platform.control.break({ path: '/user/search', times: 1, code: 0, data })
  expect(await searchUsersPaged({ keywords: ' 鹿 ' })).toEqual({ total, list: [found] })
  const { query } = platform.control.received().at(-1) ?? {}
  expect(query).toEqual({ keywords: '鹿', page: '1', size: '20' })
})

test('nothing is asked for a blank search', async () => {
  const asked = platform.control.received().length
  expect(await searchUsersPaged({ keywords: ' ' })).toEqual({ total: 0, list: [] })
  expect(platform.control.received()).toHaveLength(asked)
})
