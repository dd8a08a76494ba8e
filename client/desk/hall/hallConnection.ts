import { useHallStore } from '@/client/core/hall/state'
import { imStatusSnapshot } from '@/client/core/im/client'
import { failureText } from '@/client/core/im/errors'
import { createLogger } from '@/client/core/log/logger'

const logger = createLogger('接单大厅')

export const noteHall = (text: string, meta?: object): void =>
  logger.info(text, { ...meta, ...imStatusSnapshot() })

export const warnOfHall = (text: string, failure: unknown, meta?: object): void =>
  logger.warn(text, { ...meta, error: failureText(failure), ...imStatusSnapshot() })

export function setHallConnection(to: 'idle' | 'online' | 'degraded'): void {
  const hall = useHallStore()
  const { hallConnectionState: from } = hall
  if (from === to) return
  hall.hallConnectionState = to
  noteHall('接单房连接状态变化', { from, to })
}
