import { Notification } from 'electron'
import type { CommandResult } from '@/shared/ipc/AppIpc'
import { errorText } from '@/shared/utils/errorText'
import { createMainLogger } from '../utils/mainLogger'

const logger = createMainLogger('应用')

/** Kept until they close: a notification that nobody holds loses its click. */
const shown = new Set<Notification>()

interface Content {
  title: string
  body: string
}

export async function showNotification(
  content: Content,
  onClick: () => void,
): Promise<CommandResult> {
  if (!Notification.isSupported()) return { success: false, error: '当前系统不支持通知' }
  try {
    await show(content, onClick)
    return { success: true }
  } catch (failure) {
    const error = errorText(failure, '通知发送失败')
    logger.warn('系统通知发送失败', { error })
    return { success: false, error }
  }
}

function show(content: Content, onClick: () => void): Promise<void> {
  return new Promise((resolve, reject) => {
    const notification = new Notification(content)
    const forget = () => shown.delete(notification)
    shown.add(notification)
    // Windows keeps one that nobody has clicked in time in its list, from where it still can be.
    notification.on('close', ({ reason }) => reason === 'timedOut' || forget())
    notification.on('click', () => {
      forget()
      onClick()
    })
    notification.on('show', () => resolve())
    notification.on('failed', (_event, reason) => {
      forget()
      reject(new Error(reason))
    })
    notification.show()
  })
}
