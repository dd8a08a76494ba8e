import { type RequestOptions, request } from '../http/request'

/** Kept as the server sends it; further fields come with it. */
export interface SiteConfig {
  /** Addresses of the help pages by their type: "agreement", "privacy" and others. */
  helps?: Record<string, string>
  /** Charm coins for one diamond. */
  ml2zs?: number | string
  /** Charm coins for one yuan. */
  ml2rmb?: number | string
  /** Where clubs apply to join the platform. */
  settlein?: string
  [field: string]: unknown
}

/** A member of the customer-service staff, of the platform or of a club. */
export interface CustomerServiceAgent {
  id: number
  uid: number
  /** Platform staff only. */
  im_user_id?: string
  nickname: string
  work_no?: string
  avatar?: string
  /** 0 offline, 1 online, 2 in a game. */
  online_status?: number
}

export const getSiteConfig = (options?: RequestOptions) =>
  request.get<SiteConfig>('/index/siteConfig', options)

export const getCustomerServiceList = (options?: RequestOptions) =>
  request.get<CustomerServiceAgent[]>('/home/customerServiceList', options)
