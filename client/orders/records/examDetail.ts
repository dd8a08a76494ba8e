import { type RawRecord, readNumber, readText } from '@/client/core/api/readers'
import { firstOrderDetail } from '@/client/ordering/domain/orderRecords'
import { formatRelativeTime } from './orderTimes'

/** The first of the fields that says something. */
export const pickDetailText = (detail: RawRecord | undefined, keys: readonly string[]): string => {
  const said = (value: unknown) =>
    typeof value === 'number' ? readNumber(value)?.toString() : readText(value)
  return keys.map((key) => said(detail?.[key])).find(Boolean) ?? ''
}

const verdicts = new Map<unknown, string>([
  [1, '通过'],
  [2, '不通过'],
])
export const examVerdictText = (verdict: unknown): string => verdicts.get(verdict) ?? ''

export type ExamDetailFields = ReturnType<typeof examDetailFields>
/** What an exam order's detail says, under whichever name; empty where it says nothing. */
export function examDetailFields(detail: unknown) {
  const record = firstOrderDetail(detail)
  const pick = (...keys: string[]) => pickDetailText(record, keys)
  const timeOf = (value: unknown) => formatRelativeTime(value, { empty: '' })
  return {
    examLevel: pick('exam_level', 'level_name', 'target_level', 'apply_level', '考核等级'),
    passLevel: pick(
      ...['pass_level', 'actual_level', 'actual_pass_level', 'passed_level', '实际通过等级'],
    ),
    clubName: pick('club_name', 'guild_name', 'club', '俱乐部'),
    examPrice: pick('exam_price'),
    refuseReason: pick('refuse_reason', '拒绝理由'),
    examinerRemark: pick('examiner_remark', '考官备注', '考官评语'),
    acceptTime: timeOf(record?.accept_time),
    endTime: timeOf(record?.end_time),
    examinerPassText: examVerdictText(record?.examiner_pass),
    clubPassText: examVerdictText(record?.club_pass),
  }
}
