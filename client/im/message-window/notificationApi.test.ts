import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import * as notices from './notificationApi'

const platform = await openPlatform()
checkCalls(platform).as(people.customer)

test('a user reads a notice', async () => {
  const { total, list } = await notices.getNotificationList({ page: 1, size: 2 })
  expect(list).toMatchObject([{ jump_type: 'gift' }, {}])
  expect(total).toBeGreaterThan(2)
  const unread = await notices.getUnreadNotificationCount()
  expect(unread).toBeGreaterThan(0)
  await notices.markNotificationRead(list[0]?.id ?? 0)
  expect(await notices.getUnreadNotificationCount()).toBe(unread - 1)
})

test.each([[[{ id: 1 }]], [{ list: [{ id: 1 }, {}] }], [null]])('%o is no list', async (data) => {
  platform.control.break({ path: '/notification/list', times: 1, code: 0, data })
  await expect(notices.getNotificationList({}, { silent: true })).rejects.toThrow('服务器数据有误')
})
