import { isRecord } from '@/shared/utils/isRecord'
import { type RequestOptions, request } from '../http/request'
import { toList } from './listResult'
import { readText } from './readers'

export interface ReportReason {
  key: string
  name: string
}

export interface ReportBody {
  /** The reported user. */
  target_uid: number
  /** Key of a `ReportReason`. */
  reason: string
  description?: string
  /** Addresses of uploaded pictures. */
  images?: string[]
}

function toReportReason(record: unknown): ReportReason | undefined {
  if (!isRecord(record)) return
  const key = readText(record.key)
  const name = readText(record.name)
  return key && name ? { key, name } : undefined
}

export const getReportReasons = (options?: RequestOptions): Promise<{ list: ReportReason[] }> =>
  request
    .get('/report/reasons', options)
    .then((answer) => ({ list: toList(toReportReason)(answer).list }))

/** A blank description and an empty list of pictures stay at home. */
export function submitReport(body: ReportBody, options?: RequestOptions): Promise<unknown> {
  const { description, images, ...report } = body
  return request.post(
    '/report/submit',
    {
      ...report,
      ...(description?.trim() && { description }),
      ...(images?.length && { images }),
    },
    options,
  )
}
