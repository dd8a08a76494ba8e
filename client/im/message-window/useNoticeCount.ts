import { ref } from 'vue'
import { getNotificationList, getUnreadNotificationCount } from './notificationApi'

const quiet = { skipErrorToast: true }

/** How many of the platform's notices are new to the user, and whether there are any at all. */
export function useNoticeCount() {
  const exist = ref(false)
  const unread = ref(0)

  async function refresh(): Promise<void> {
    const [count, total] = await Promise.all([
      getUnreadNotificationCount(quiet).catch(() => 0),
      getNotificationList({ page: 1, size: 1 }, quiet).then(
        (list) => list.total,
        () => Number(exist.value),
      ),
    ])
    unread.value = count
    exist.value = count + total > 0
  }

  return { exist, unread, refresh }
}
