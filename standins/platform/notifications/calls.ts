/*
 * Serves a member's own notices: a page of them, the count of those unread, and marking them read.
 * Each call goes through the same filter on uid, so nobody sees or changes another member's.
 */
import type { Calls } from '../api/call'
import type { World } from '../world'

const notificationsOf = ({ notifications }: World, uid: number) =>
  notifications.filter((notification) => notification.uid === uid)

export const notificationCalls: Calls = {
  'GET /notification/list': ({ world, input, user }) =>
    input.page(notificationsOf(world, user.uid)),

  'GET /notification/unreadCount': ({ world, user }) => ({
    count: notificationsOf(world, user.uid).filter(({ is_read }) => is_read === 0).length,
  }),

  'POST /notification/read': ({ world, input, user }) => {
    const id = input.number('id')
    for (const notification of notificationsOf(world, user.uid)) {
      // A falsy id marks all notices of the caller as read.
      if (!id || notification.id === id) notification.is_read = 1
    }
  },
}
