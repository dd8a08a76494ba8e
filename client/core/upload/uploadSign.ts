import { fieldsOf, numbersOf } from '../api/readers'
import { type RequestOptions, request } from '../http/request'

/** A signature holds for the very text that was signed. */
const exactTextsOf = fieldsOf((value) => (typeof value === 'string' ? value : ''))

/** What the object storage wants to see with a file; empty texts where the server sent none. */
export type UploadSign = ReturnType<typeof toUploadSign>
const toUploadSign = (answer: unknown) => ({
  /** The files are posted to `host`, and their keys begin with `dir`. */
  ...exactTextsOf(answer, 'accessid', 'policy', 'signature', 'host', 'dir'),
  ...exactTextsOf(answer, 'x_oss_signature_version', 'x_oss_credential', 'x_oss_date'),
  ...numbersOf(answer, 'expire'),
})

export async function getUploadSign(options?: RequestOptions): Promise<UploadSign> {
  // The changing parameter keeps caches from answering with a used policy.
  const params = { ...options?.params, _upload_sign_nonce: Date.now() }
  return toUploadSign(await request.get('/index/uploadSign', { ...options, params }))
}
