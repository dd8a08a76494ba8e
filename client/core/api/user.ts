import { isRecord } from '@/shared/utils/isRecord'
import { ApiError, type RequestOptions, request } from '../http/request'
import { type ListResult, normalizeListResult, type Paging } from './listResult'
import { readPositiveInteger } from './readers'
import {
  filterAuditPassed,
  normalizeRankTitle,
  normalizeUserInfo,
  normalizeUserSearchItem,
  normalizeVipInfo,
  toIdCsv,
  type UserInfo,
  type UserSearchItem,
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

export interface PasswordLoginBody {
  username: string
  password: string
  country_code: string
  captcha_ticket: string
  captcha_randstr: string
}

export interface SignInResult {
  token: string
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

/** Hobby and region ids are comma lists; an empty `audio_url` removes the voice line. */
export interface UserInfoChanges {
  nickname?: string
  signature?: string
  birthday?: string
  school?: string
  emotion_status?: number
  gender?: number
  avatar?: string
  hobbies?: string
  hometown_code?: string
  audio_url?: string
}

export interface ExchangePackage {
  id: number
  name?: string
  star_amount: number
  zs_amount: number
}

export interface WalletLogEntry {
  created_at: string | number
  remark?: string
  action_name?: string
  amount: number | string
  balance: number | string
  type?: number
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

type Ids = Parameters<typeof toIdCsv>[0]

const listOf = <Item>(answer: unknown): { list: Item[] } => ({
  list: normalizeListResult<Item>(answer).list,
})

const isUserId = (id: unknown) => Number.isFinite(Number(id)) && Number(id) > 0

export const requestSmsCode = (body: SmsCodeBody, options?: RequestOptions) =>
  request.post('/user/sendSmsCode', body, options)

export const loginByMobile = (body: MobileWithCode, options?: RequestOptions) =>
  request.post<SignInResult>('/user/mobileLogin', body, options)

export const loginByPassword = (body: PasswordLoginBody, options?: RequestOptions) =>
  request.post<SignInResult>('/user/login', body, options)

export async function getCurrentUserInfo(options?: RequestOptions): Promise<UserInfo> {
  const user = await request.get<UserInfo>('/user/userinfo', options)
  // A proxy's page that answers in the server's place must not pass for a valid session.
  if (!isRecord(user)) throw new ApiError(-1, '用户资料读取失败')
  return { ...user, rank_title: normalizeRankTitle(user.rank_title) }
}

export const getBalance = (options?: RequestOptions) =>
  request.get<UserBalance>('/user/balance', options)

export const getPendingSettlement = (options?: RequestOptions) =>
  request.get<{ total_ml?: number }>('/user/pendingSettlement', options)

export async function getLevelInfo(options?: RequestOptions): Promise<LevelInfo> {
  const level = await request.get<LevelInfo>('/user/levelInfo', options)
  return isRecord(level) ? { ...level, vip: normalizeVipInfo(level.vip) } : level
}

export const getHobbyList = (options?: RequestOptions) =>
  request.get('/user/hobbyList', options).then(listOf<Hobby>)

export const updateUserInfo = (body: UserInfoChanges, options?: RequestOptions) =>
  request.post('/user/updateInfo', body, options)

export const getInviteLink = (options?: RequestOptions) =>
  request.get<{ invitation_code: string; link: string }>('/user/inviteLink', options)

export const bindInviteCode = (body: { invite_code: string }, options?: RequestOptions) =>
  request.post('/user/bindInvite', body, options)

export const getExchangePackages = (options?: RequestOptions) =>
  request.get('/user/exchangePackages', options).then(listOf<ExchangePackage>)

export const exchangeCharm = (
  body: { amount: number } | { package_id: number },
  options?: RequestOptions,
) => request.post<{ zs_balance: number; ml_balance: number }>('/user/exchange', body, options)

export const getWalletLog = (query: { code: 'zs' | 'ml' } & Paging, options?: RequestOptions) =>
  request.get('/user/walletLog', { ...options, params: query }).then(listOf<WalletLogEntry>)

export const getBankCards = (options?: RequestOptions) =>
  request.get('/user/userBankCard', options).then((answer) => listOf<BankCard>(answer).list)

export const bindBankCard = (body: BankCardBody, options?: RequestOptions) =>
  request.post('/user/userBankCard', body, options)

export const deleteBankCards = (ids: Ids, options?: RequestOptions) =>
  request.delete('/user/userBankCard', { ...options, data: { ids: toIdCsv(ids) } })

export const getFaceAuthUrl = (options?: RequestOptions) =>
  request.get<{ url?: string; expire_in?: number }>('/user/faceAuth', options)

export const getRealAuthStatus = (options?: RequestOptions) =>
  request.get<{ auth_status?: number }>('/user/realAuthStatus', options)

export const resetMobile = (body: MobileWithCode, options?: RequestOptions) =>
  request.post('/user/resetMobile', body, options)

export const resetPassword = (body: { password: string }, options?: RequestOptions) =>
  request.post('/user/resetPwd', body, options)

export const getMyPhotos = (query: Paging = {}, options?: RequestOptions) =>
  request
    .get('/user/userPhotos', { ...options, params: query })
    .then(normalizeListResult<UserPhoto>)

export const addMyPhoto = (body: { url: string }, options?: RequestOptions) =>
  request.post('/user/userPhotos', body, options)

export const deleteMyPhotos = (ids: Ids, options?: RequestOptions) =>
  request.delete('/user/userPhotos', { ...options, data: { ids: toIdCsv(ids) } })

export const setProfileCover = (url: string, options?: RequestOptions) =>
  request.post('/user/setCover', { url }, options)

export const setOnlineMode = (body: { mode: 0 | 1 }, options?: RequestOptions) =>
  request.post('/user/setOnlineMode', body, options)

export async function searchUsers(
  query: { keyword: string },
  options?: RequestOptions,
): Promise<{ list: unknown[] }> {
  const keyword = query.keyword.trim()
  if (!keyword) return { list: [] }
  return listOf(await request.get('/user/search', { ...options, params: { keyword } }))
}

export async function searchUsersPaged(
  query: { keywords: string } & Paging,
  options?: RequestOptions,
): Promise<ListResult<UserSearchItem>> {
  const keywords = query.keywords.trim()
  if (!keywords) return { total: 0, list: [] }
  const params = { keywords, page: query.page ?? 1, size: query.size ?? 20 }
  const answer = await request.get('/user/search', { ...options, params })
  const list = listOf(answer)
    .list.map(normalizeUserSearchItem)
    .filter((user) => user !== undefined)
  const total = isRecord(answer) ? (readPositiveInteger(answer.total) ?? 0) : list.length
  return { total, list }
}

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
