import { numberOf } from '@/client/core/api/readers'

interface WithStatus {
  /** 0 offline, 1 online, 2 in a game. */
  online_status?: unknown
}

interface WithName {
  nickname?: string
}

const statusOf = ({ online_status }: WithStatus) => numberOf(online_status)

export const isExaminerOnline = (examiner: WithStatus): boolean => statusOf(examiner) > 0

export const examinerStatusLabel = (examiner: WithStatus): string =>
  ({ 1: '在线', 2: '游戏中' })[statusOf(examiner)] ?? '离线'

const byPinyin = new Intl.Collator('zh-CN')

/** Those online come first, each group in the order of their names. */
export const sortExaminers = <One extends WithStatus & WithName>(
  examiners?: readonly One[] | null,
): One[] =>
  [...(examiners ?? [])].sort(
    (one, other) =>
      Number(isExaminerOnline(other)) - Number(isExaminerOnline(one)) ||
      byPinyin.compare(one.nickname ?? '', other.nickname ?? ''),
  )

export function filterExaminersByNickname<One extends WithName>(
  examiners: One[],
  query: string,
): One[] {
  const wanted = query.trim().toLowerCase()
  if (!wanted) return examiners
  return examiners.filter(({ nickname }) => (nickname ?? '').toLowerCase().includes(wanted))
}
