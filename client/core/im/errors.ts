/** The text of whatever was thrown; the empty text for nothing. */
export function failureText(failure: unknown): string {
  if (failure instanceof Error) return failure.message
  if (typeof failure === 'string') return failure
  if (failure === undefined || failure === null) return ''
  try {
    // JSON.stringify gives undefined for a function or a symbol and throws on a record that holds
    // itself; String() covers both.
    return JSON.stringify(failure) ?? String(failure)
  } catch {
    return String(failure)
  }
}

/**
 * The messaging service's error code, however deep it is wrapped: failures cross the relay as
 * texts, and the service puts its answer inside other records.
 */
export function extractImErrorCode(failure: unknown): number | undefined {
  // A bare integer counts as a code only at the top. Further in, a number must sit under `code`,
  // so { status: 80001 } yields nothing.
  return Number.isInteger(failure) ? (failure as number) : codeIn(failure, 0, new Set())
}

function codeIn(value: unknown, depth: number, seen: Set<object>): number | undefined {
  if (depth > 4) return undefined
  if (typeof value === 'string') return codeInText(value)
  if (typeof value !== 'object' || value === null || seen.has(value)) return undefined
  // Remembering visited objects keeps a failure whose cause is itself from being searched again.
  seen.add(value)

  const { code } = value as { code?: unknown }
  if (Number.isInteger(code)) return code as number
  if (typeof code === 'string' && /^-?\d+$/.test(code.trim())) return Number(code)

  // An Error's message is not enumerable, so Object.values alone would miss it; it is put first
  // and searched before the other fields.
  const inside = value instanceof Error ? [value.message, ...Object.values(value)] : value
  for (const one of Object.values(inside)) {
    const found = codeIn(one, depth + 1, seen)
    if (found !== undefined) return found
  }
  return undefined
}

function codeInText(text: string): number | undefined {
  // The lookahead refuses longer numbers instead of cutting them: 1234567 doesn't pass as 123456.
  const found = /code["']?\s*[:=]\s*["']?(-?\d{4,6})(?!\d)/i.exec(text)
  return found ? Number(found[1]) : undefined
}

const NOT_IN_GROUP = 10007
const notInGroup =
  /only group member|not (?:a )?group member|cannot get group info|can't get group info/i

export function isNotGroupMemberError(failure: unknown): boolean {
  return extractImErrorCode(failure) === NOT_IN_GROUP || notInGroup.test(failureText(failure))
}

export const serviceFailure = '消息服务异常，请稍后重试'

/** The error whose message the user sees; its `code` still tells what went wrong. */
export function mapImError(failure: unknown): Error {
  const text = failureText(failure)
  // Membership is decided first because the service may say it in words alone: 'only group member
  // can send' holds no number, yet gets 10007 here.
  const code = isNotGroupMemberError(failure) ? NOT_IN_GROUP : extractImErrorCode(failure)
  const shown = (message: string) => Object.assign(new Error(message), { code })
  if (code === 80004) return shown('图片内容未通过安全审核，请更换后重试')
  if (code === 80001 || /dirty word|敏感内容/i.test(text)) {
    return shown('消息内容未通过安全审核，请修改后重试')
  }
  if (code === 20003 || /Invalid sender or receiver identifier/i.test(text)) {
    return shown('无法发送：对方账号无效')
  }
  if (code === NOT_IN_GROUP) return shown('你已不在该群聊中，请重新进入房间后再试')
  // Must stay below the specific cases: relayed failures carry this prefix too, and would
  // otherwise all read as the general service failure.
  if (/Error invoking remote method ['"]im:request['"]/i.test(text)) {
    return shown(serviceFailure)
  }
  return failure instanceof Error ? failure : new Error(text || 'IM 请求失败')
}
