const maxDepth = 6
/** No line needs more of one text, and an address or an answer may have megabytes. */
const maxLength = 4000
const mask = '***'

const secretWord =
  'token|password|secret|user[-_]?sig|ticket|randstr|sms[-_]?code|authorization|cookie|real[-_]?name|id[-_]?card|bank[-_]?card[-_]?no|bank[-_]?mobile'
const secretName = new RegExp(`(${secretWord})$`, 'i')

/**
 * The code of an SMS travels as `code`, and so do the codes of errors: those are numbers or names
 * such as "ECONNRESET".
 */
function isSecret(name: string, value?: unknown): boolean {
  // "hasToken" says that there is one, not which.
  if (typeof value === 'boolean') return false
  if (/^code$/i.test(name)) return typeof value === 'string' && !/^[A-Z][A-Z\d_]+$/.test(value)
  return secretName.test(name)
}

/** `name: "value"` as in JSON, however often its quotes were escaped, and as objects are printed. */
const quotedField = /(?<![\w-])([\w-]+)(\\*["'])?(\s*:\s*)(\\*["'])(.*?)((?<!\\)\4|$)/gs
/**
 * `token=value` as in addresses. After a colon only what looks made up counts, not a word. The search
 * for its digit ends soon, for a text that is full of colons would take very long.
 */
const bareSecret = new RegExp(
  `(?<![\\w-])([\\w-]*(?:${secretWord})(?:=|:\\s*(?=\\S{0,99}\\d)(?=\\S{8})))[^\\s&"'#;,]+`,
  'gi',
)

/** Masks secrets inside a text. One without a secret comes out unchanged, unless it's very long. */
export function redactText(text: string): string {
  if (text.length <= maxLength) return maskSecrets(text)
  return `${maskSecrets(text.slice(0, maxLength))}… [${text.length} characters]`
}

function maskSecrets(text: string): string {
  return text
    .replace(quotedField, (_all, name, quote = '', colon, open, value, close) => {
      const shown = isSecret(name, value) ? mask : maskSecrets(value)
      return `${name}${quote}${colon}${open}${shown}${close}`
    })
    .replace(bareSecret, `$1${mask}`)
}

/** A copy of whatever is attached to a log line, without what must not reach the disk. */
export function redactLogMeta(value: unknown, depth = 0): unknown {
  if (depth > maxDepth) return '[MaxDepth]'
  if (typeof value === 'string') return redactText(value)
  if (typeof value !== 'object' || value === null) return value
  if (value instanceof Error) return redactError(value)
  if (ArrayBuffer.isView(value)) return `[${value.byteLength} bytes]`
  if (Array.isArray(value)) return value.map((one) => redactLogMeta(one, depth + 1))
  return Object.fromEntries(
    Object.keys(value).map((name) => {
      const field = read(value, name)
      return [name, isSecret(name, field) ? mask : redactLogMeta(field, depth + 1)]
    }),
  )
}

const redactError = ({ name, message, stack }: Error) => ({
  name,
  message: redactText(message),
  ...(stack && { stack: redactText(stack) }),
})

function read(record: object, name: string): unknown {
  try {
    return record[name as keyof typeof record]
  } catch {
    return '[Unreadable]'
  }
}
