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
