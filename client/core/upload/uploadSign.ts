import { isRecord } from '@/shared/utils/isRecord'
import { type RequestOptions, request } from '../http/request'

/** What the object storage wants to see with a file; empty texts where the server sent none. */
export interface UploadSign {
  accessid: string
  policy: string
  signature: string
  /** The address posted to. */
  host: string
  /** Folder of the object key. */
  dir: string
  expire: number
  x_oss_signature_version: string
  x_oss_credential: string
  x_oss_date: string
}

export async function getUploadSign(options?: RequestOptions): Promise<UploadSign> {
  // The changing parameter keeps caches from answering with a used policy.
  const params = { ...options?.params, _upload_sign_nonce: Date.now() }
  const answer = await request.get('/index/uploadSign', { ...options, params })
  const record = isRecord(answer) ? answer : {}
  const text = (value: unknown) => (typeof value === 'string' ? value : '')
  return {
    accessid: text(record.accessid),
    policy: text(record.policy),
    signature: text(record.signature),
    host: text(record.host),
    dir: text(record.dir),
    expire: typeof record.expire === 'number' ? record.expire : 0,
    x_oss_signature_version: text(record.x_oss_signature_version),
    x_oss_credential: text(record.x_oss_credential),
    x_oss_date: text(record.x_oss_date),
  }
}
