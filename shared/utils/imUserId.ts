/**
 * A platform user's messaging id is "t_" and the uid. Test deployments write their name before it,
 * with or without the "t_": "dev_t_12", "dev_12".
 */
const numericUserId = /^(?:(?:staging_cn|staging|dev|test|prod)_)?(?:t_)?(\d+)$/i

/** Ids come as texts and numbers; anything else names nobody. */
export function idText(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? `${value}`.trim() : ''
}

/** The usual form: "t_12" for 12, "12" and "T_12"; other texts stay as they are. */
export function toImUserId(id: unknown): string {
  const text = idText(id)
  if (/^t_\d+$/i.test(text)) return text.toLowerCase()
  return /^\d+$/.test(text) ? `t_${text}` : text
}

export function uidFromImUserId(id: unknown): number | null {
  const uid = Number(numericUserId.exec(idText(id))?.[1])
  return Number.isFinite(uid) && uid > 0 ? uid : null
}

/** Every form under which one user may be known. */
export function imUserIdAliases(id: unknown): string[] {
  const uid = uidFromImUserId(id)
  const forms = [idText(id), toImUserId(id), ...(uid === null ? [] : [`${uid}`, `t_${uid}`])]
  return [...new Set(forms)].filter(Boolean)
}
