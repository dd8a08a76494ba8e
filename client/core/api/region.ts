import { type RequestOptions, request } from '../http/request'

export interface CountryCode {
  name: string
  name_en: string
  /** Without "+". */
  code: string
  icon: string
}

export interface Region {
  id: number
  /** The parent's id; 0 for a province. */
  pid: number
  name: string
  /** 1 province, 2 city, 3 county. */
  level: number
}

const arrayOrEmpty = <Item>(answer: unknown): Item[] => (Array.isArray(answer) ? answer : [])

export const getCountryCodes = (options?: RequestOptions) =>
  request.get('/index/countryCodes', options).then(arrayOrEmpty<CountryCode>)

export const fetchRegions = (
  query: { level: number; pid: number },
  options?: RequestOptions,
): Promise<Region[]> =>
  request.get('/index/regions', { ...options, params: query }).then(arrayOrEmpty<Region>)
