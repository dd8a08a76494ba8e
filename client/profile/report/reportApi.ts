import { toRows } from '@/client/core/api/lists'
import { type RawRecord, readText } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

interface ReportBody {
  /** The reported user. */
  target_uid: number
  /** Key of a `ReportReason`. */
  reason: string
  description?: string
  /** Addresses of uploaded pictures. */
  images?: string[]
}

export type ReportReason = NonNullable<ReturnType<typeof toReportReason>>
function toReportReason(record: RawRecord) {
  const key = readText(record.key)
  const name = readText(record.name)
  return key && name ? { key, name } : undefined
}

export const getReportReasons = (options?: RequestOptions) =>
  request
    .get('/report/reasons', options)
    .then((answer) => ({ list: toRows(toReportReason)(answer) }))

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
