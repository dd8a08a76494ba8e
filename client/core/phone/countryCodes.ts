import { idText } from '@/shared/utils/imUserId'
import { type RawRecord, rowsOf, textsOf } from '../api/readers'
import { type RequestOptions, request } from '../http/request'

export type CountryCode = NonNullable<ReturnType<typeof toCountryCode>>
function toCountryCode(record: RawRecord) {
  /** Without "+"; sent as a text or a number. */
  const code = idText(record.code)
  return code ? { code, ...textsOf(record, 'name', 'name_en', 'icon') } : undefined
}

export const getCountryCodes = (options?: RequestOptions) =>
  request.get('/index/countryCodes', options).then((answer) => rowsOf(answer, toCountryCode))
