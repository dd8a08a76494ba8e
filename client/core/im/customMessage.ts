import { isRecord } from '@/shared/utils/isRecord'
import type { NormalizedImMessage } from './vocabulary'

/** Signals travel as custom messages: a JSON object as text in the message's `data`. */

export function isCustomImMessageType(type: string): boolean {
  return /custom/i.test(type)
}

export function scalarText(value: unknown): string {
  return ['string', 'number', 'boolean'].includes(typeof value) ? String(value) : ''
}

export function parseJsonObject(text: string): Record<string, unknown> | null {
  try {
    const value: unknown = JSON.parse(text)
    return typeof value === 'object' ? (value as Record<string, unknown> | null) : null
  } catch {
    return null
  }
}

/** The signal of this type that a message carries, if any; its fields are as they were sent. */
export function customSignalOf(
  message: Pick<NormalizedImMessage, 'type' | 'payload'>,
  type: string,
): Record<string, unknown> | undefined {
  if (!isCustomImMessageType(scalarText(message.type))) return
  const data = message.payload?.data
  const signal = isRecord(data) ? data : parseJsonObject(scalarText(data).trim())
  return signal?.type === type ? signal : undefined
}
