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

test('a notice that can not be read hides no other, and the next page is known all the same', async () => {
  const data = { list: [{ id: 1 }, {}] }
  platform.control.break({ path: '/notification/list', times: 1, code: 0, data })
  const answer = await notices.getNotificationList({}, { silent: true })
  expect(answer).toEqual({ total: 2, list: [{ id: 1 }], received: 2 })
})
