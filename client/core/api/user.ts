import { isRecord } from '@/shared/utils/isRecord'
import { ApiError, type RequestOptions, request } from '../http/request'
import { type ListResult, normalizeListResult, type Paging, rowsIn } from './lists'
import { filterAuditPassed } from './mediaAudit'
import { numberOf } from './readers'
import {
  type IdList,
  normalizeRankTitle,
  normalizeUserInfo,
  normalizeVipInfo,
  toIdCsv,
  type UserInfo,
  type VipInfo,
} from './userRecords'

export interface SmsCodeBody {
  mobile: string
  country_code: string
  /** From sign-in; binding a new number needs no captcha. */
  captcha_ticket?: string
  captcha_randstr?: string
}

export interface MobileWithCode {
  mobile: string
  code: string
  country_code: string
}

export interface UserBalance {
  /** Diamonds. */
  zs: number
  /** Charm coins. */
  ml: number
  /** Diamonds spent in total. */
  spend_zs: number
}

export interface LevelInfo {
  level: number
  level_name?: string
  level_icon?: string
  level_exp?: number
  next_level_exp?: number
  exp_to_next?: number
  vip?: VipInfo
}

export interface Hobby {
  id: number
  name: string
  icon?: string
}

export interface BankCardBody {
  real_name: string
  idcard: string
  bank_name: string
  bank_card_no: string
  bank_branch: string
  bank_mobile: string
}

export interface BankCard extends BankCardBody {
  id: number
}

export interface UserPhoto {
  id: number
  url: string
  audit_status?: number
  audit_error?: string
}

const isUserId = (id: unknown) => Number.isFinite(Number(id)) && Number(id) > 0

export const requestSmsCode = (body: SmsCodeBody, options?: RequestOptions) =>
  request.post('/user/sendSmsCode', body, { ...options, isChange: false })

export async function getCurrentUserInfo(options?: RequestOptions): Promise<UserInfo> {
  const user = await request.get<UserInfo>('/user/userinfo', options)
  // A proxy's page that answers in the server's place must not pass for a valid session.
  if (!isRecord(user)) throw new ApiError(-1, '用户资料读取失败')
  return { ...user, uid: numberOf(user.uid), rank_title: normalizeRankTitle(user.rank_title) }
}

export const getBalance = (options?: RequestOptions) =>
  request.get<UserBalance>('/user/balance', options)

export async function getLevelInfo(options?: RequestOptions): Promise<LevelInfo> {
  const level = await request.get<LevelInfo>('/user/levelInfo', options)
  return isRecord(level) ? { ...level, vip: normalizeVipInfo(level.vip) } : level
}

export const getHobbyList = (options?: RequestOptions) =>
  request.get('/user/hobbyList', options).then((answer) => ({ list: rowsIn<Hobby>(answer) }))

export const getBankCards = (options?: RequestOptions) =>
  request.get('/user/userBankCard', options).then(rowsIn<BankCard>)

export const bindBankCard = (body: BankCardBody, options?: RequestOptions) =>
  request.post('/user/userBankCard', body, options)

export const deleteBankCards = (ids: IdList, options?: RequestOptions) =>
  request.delete('/user/userBankCard', { ...options, data: { ids: toIdCsv(ids) } })

export const getFaceAuthUrl = (options?: RequestOptions) =>
  request.get<{ url?: string; expire_in?: number }>('/user/faceAuth', options)

export const getRealAuthStatus = (options?: RequestOptions) =>
  request.get<{ auth_status?: number }>('/user/realAuthStatus', options)

export const setProfileCover = (url: string, options?: RequestOptions) =>
  request.post('/user/setCover', { url }, options)

export const setOnlineMode = (body: { mode: 0 | 1 }, options?: RequestOptions) =>
  request.post('/user/setOnlineMode', body, options)

/** Nobody has an id that isn't a positive number, so none is asked for. */
export async function getUserInfoById(
  query: { id: number | string },
  options?: RequestOptions,
): Promise<UserInfo | undefined> {
  if (!isUserId(query.id)) return
  return normalizeUserInfo(await request.get('/user/info', { ...options, params: query }))
}

/** `total` stays the server's count, though photos that haven't passed the audit are left out. */
export async function getUserPhotos(
  query: { id: number | string } & Paging,
  options?: RequestOptions,
): Promise<ListResult<UserPhoto>> {
  if (!isUserId(query.id)) return { total: 0, list: [] }
  const answer = await request.get('/user/photos', { ...options, params: query })
  const { total, list } = normalizeListResult<UserPhoto>(answer)
  return { total, list: filterAuditPassed(list) }
}
