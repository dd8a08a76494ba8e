import { Notification } from 'electron'
import type { CommandResult } from '@/shared/ipc/AppIpc'
import { errorText } from '@/shared/utils/errorText'

/** Kept until they close: a notification that nobody holds loses its click. */
const shown = new Set<Notification>()

export function showNotification(
  content: { title: string; body: string },
  onClick: () => void,
): CommandResult {
  try {
    if (!Notification.isSupported()) return { success: false, error: '当前系统不支持通知' }
    const notification = new Notification(content)
    shown.add(notification)
    notification.on('close', () => shown.delete(notification))
    notification.on('click', () => {
      shown.delete(notification)
      onClick()
    })
    notification.show()
    return { success: true }
  } catch (error) {
    return { success: false, error: errorText(error, '通知发送失败') }
  }
}
