import { type RequestOptions, request } from '../http/request'

export interface CountryCode {
  name: string
  name_en: string
  /** Without "+". */
  code: string
  icon: string
}

export const getCountryCodes = async (options?: RequestOptions): Promise<CountryCode[]> => {
  const answer = await request.get('/index/countryCodes', options)
  return Array.isArray(answer) ? answer : []
}
