import type { RawRecord } from '@/client/core/api/readers'
import { scalarText } from '@/client/core/im/customMessage'

const mostKeys = 80
const takenKeys = new Set<string>()

/** Answers false for a renewal that was told before, also when the user has left the room since. */
export function acceptOrderRenewOnce(orderNo: string, seq: string, data: RawRecord): boolean {
  const order = orderNo.trim()
  if (!order) return true
  const told = [data.quantity, data.time, data.ts ?? data.amount].map(scalarText).filter(Boolean)
  const key = `${order}:${seq.trim() || told.join('|') || 'noseg'}`
  if (takenKeys.has(key)) return false
  takenKeys.add(key)
  const [oldest = ''] = takenKeys
  if (takenKeys.size > mostKeys) takenKeys.delete(oldest)
  return true
}
