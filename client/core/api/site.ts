import { type RequestOptions, request } from '../http/request'
import { toRows } from './lists'
import {
  numbersOf,
  presentNumbersOf,
  presentTextsOf,
  type RawRecord,
  readObject,
  readPositiveInteger,
  textsOf,
  toRecord,
} from './readers'

export interface SiteConfig {
  /** Addresses of the help pages by their type: "agreement", "privacy" and others. */
  helps?: Record<string, string>
  /** Charm coins for one diamond. */
  ml2zs?: number | string
  /** Charm coins for one yuan. */
  ml2rmb?: number | string
  /** Where clubs apply to join the platform. */
  settlein?: string
}
const toSiteConfig = ({ helps, ...record }: RawRecord): SiteConfig => ({
  helps: textsOf(helps, ...Object.keys(readObject(helps) ?? {})),
  ...presentNumbersOf(record, 'ml2zs', 'ml2rmb'),
  ...presentTextsOf(record, 'settlein'),
})

/** A member of the customer-service staff, of the platform or of a club. */
export type CustomerServiceAgent = NonNullable<ReturnType<typeof toAgent>>
export function toAgent(record: RawRecord) {
  const id = readPositiveInteger(record.id)
  if (!id) return
  return {
    id,
    ...numbersOf(record, 'uid'),
    ...textsOf(record, 'nickname'),
    /** Only the platform's staff have an `im_user_id`. */
    ...presentTextsOf(record, 'im_user_id', 'work_no', 'avatar'),
    /** 0 offline, 1 online, 2 in a game. */
    ...presentNumbersOf(record, 'online_status'),
  }
}

export const getSiteConfig = (options?: RequestOptions) =>
  request.get('/index/siteConfig', options).then(toRecord(toSiteConfig))

export const getCustomerServiceList = (options?: RequestOptions) =>
  request.get('/home/customerServiceList', options).then(toRows(toAgent))
