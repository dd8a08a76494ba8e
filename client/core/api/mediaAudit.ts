/** The audit that photos, voice lines and similar uploads go through. */
export const AuditStatus = { PENDING: 0, REVIEWING: 1, PASSED: 2, REJECTED: 3 } as const

export interface AuditBadge {
  label: string
  variant: 'warning' | 'info' | 'error'
}

const badges: Record<number, AuditBadge | undefined> = {
  [AuditStatus.PENDING]: { label: '待审核', variant: 'warning' },
  [AuditStatus.REVIEWING]: { label: '审核中', variant: 'info' },
  [AuditStatus.REJECTED]: { label: '审核失败', variant: 'error' },
}

/** Media without a status was uploaded before there was an audit. */
export const isAuditPassed = (status: unknown): boolean =>
  status == null || String(status).trim() === '' || Number(status) === AuditStatus.PASSED

export const filterAuditPassed = <Item extends { audit_status?: unknown }>(items: Item[]): Item[] =>
  items.filter(({ audit_status }) => isAuditPassed(audit_status))

export const auditStatusBadge = (status: unknown): AuditBadge | undefined =>
  status === undefined ? undefined : badges[Number(status)]

export const auditErrorText = (status: unknown, error?: string | null): string =>
  error?.trim() || (Number(status) === AuditStatus.REJECTED ? '内容未通过审核' : '')
