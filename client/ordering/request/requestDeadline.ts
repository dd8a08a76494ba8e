import { type RawRecord, readPositiveInteger } from '@/client/core/api/readers'
import { storedText } from '@/client/core/storage/storedText'
import { parseServerTime } from '@/client/core/time/serverTime'

/** How long a request stays open where the server doesn't say until when. */
const usualValidity = 20 * 60_000

/**
 * When a request is cancelled, in milliseconds since the epoch. What the server says may have
 * passed already; then a later time that is known otherwise counts, and `warning` tells why.
 */
export function computeRequestDeadline(
  record: RawRecord | null | undefined,
  stored: number | undefined,
  now: number,
): { deadline: number; warning?: string } {
  const { created_at, create_time, order_time, request_time } = record ?? {}
  const expiry = parseServerTime(record?.expire_at)
  const created = parseServerTime(created_at ?? create_time ?? order_time ?? request_time)
  const known = [
    { deadline: expiry ?? 0 },
    {
      deadline: created ? created + usualValidity : 0,
      warning: 'expire_at 已过期，回退到 created_at + 20 分钟',
    },
    { deadline: stored ?? 0, warning: 'expire_at 已过期，沿用本地截止时间' },
  ].filter(({ deadline }) => deadline > 0)

  const ahead = known.find(({ deadline }) => deadline > now)
  if (ahead) return expiry ? ahead : { deadline: ahead.deadline }
  return { deadline: known[0]?.deadline ?? now + usualValidity }
}

/** The deadline outlives the page: a screen that opens again counts down to the same moment. */
export function storedDeadline(requestId: number) {
  const key = `lm:selfOrderRequestDeadline:${requestId}`
  const lasting = storedText(key)
  const passing = storedText(key, () => sessionStorage)

  function write(deadline: number): void {
    lasting.write(`${Math.trunc(deadline)}`)
  }

  return {
    read(): number | undefined {
      const deadline = readPositiveInteger(lasting.read())
      if (deadline) return deadline
      const moved = readPositiveInteger(passing.read())
      if (moved) write(moved)
      return moved
    },
    write,
    forget(): void {
      lasting.write(null)
      passing.write(null)
    },
  }
}
