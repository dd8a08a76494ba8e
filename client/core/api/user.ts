import { isRecord } from '@/shared/utils/isRecord'
import { type RequestOptions, request } from '../http/request'
import { type ListResult, type Paging, toList, toRows } from './lists'
import { filterAuditPassed } from './mediaAudit'
import { toNeededRecord } from './neededRecord'
import {
  numbersOf,
  presentNumbersOf,
  presentTextsOf,
  type RawRecord,
  textsOf,
  toRecord,
} from './readers'
import {
  type IdList,
  normalizeUserInfo,
  normalizeVipInfo,
  toIdCsv,
  toOwnInfo,
  type UserInfo,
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

/** Diamonds, charm coins, and the diamonds spent in total. */
export type UserBalance = ReturnType<typeof toBalance>
const toBalance = (record: RawRecord) => presentNumbersOf(record, 'zs', 'ml', 'spend_zs')

export type LevelInfo = ReturnType<typeof toLevelInfo>
const toLevelInfo = ({ vip, ...record }: RawRecord) => ({
  ...numbersOf(record, 'level'),
  ...presentTextsOf(record, 'level_name', 'level_icon'),
  ...presentNumbersOf(record, 'level_exp', 'next_level_exp', 'exp_to_next'),
  ...(isRecord(vip) && { vip: normalizeVipInfo(vip) }),
})

export type Hobby = ReturnType<typeof toHobby>
const toHobby = (record: RawRecord) => ({
  ...numbersOf(record, 'id'),
  ...textsOf(record, 'name'),
  ...presentTextsOf(record, 'icon'),
})

export interface BankCardBody {
  real_name: string
  idcard: string
  bank_name: string
  bank_card_no: string
  bank_branch: string
  bank_mobile: string
}

export type BankCard = ReturnType<typeof toBankCard>
const toBankCard = (record: RawRecord) => ({
  ...numbersOf(record, 'id'),
  ...textsOf(record, 'real_name', 'idcard', 'bank_name', 'bank_card_no', 'bank_branch'),
  ...textsOf(record, 'bank_mobile'),
})

export type UserPhoto = ReturnType<typeof toUserPhoto>
export const toUserPhoto = (record: RawRecord) => ({
  ...numbersOf(record, 'id'),
  ...textsOf(record, 'url'),
  ...presentNumbersOf(record, 'audit_status'),
  ...presentTextsOf(record, 'audit_error'),
})

const isUserId = (id: unknown) => Number.isFinite(Number(id)) && Number(id) > 0

export const requestSmsCode = (body: SmsCodeBody, options?: RequestOptions) =>
  request.post('/user/sendSmsCode', body, { ...options, isChange: false })

export const getCurrentUserInfo = (options?: RequestOptions) =>
  request.get('/user/userinfo', options).then(toNeededRecord(toOwnInfo, '用户资料读取失败'))

export const getBalance = (options?: RequestOptions) =>
  request.get('/user/balance', options).then(toRecord(toBalance))

export const getLevelInfo = (options?: RequestOptions) =>
  request.get('/user/levelInfo', options).then(toRecord(toLevelInfo))

export const getHobbyList = (options?: RequestOptions) =>
  request.get('/user/hobbyList', options).then((answer) => ({ list: toRows(toHobby)(answer) }))

export const getBankCards = (options?: RequestOptions) =>
  request.get('/user/userBankCard', options).then(toRows(toBankCard))

export const bindBankCard = (body: BankCardBody, options?: RequestOptions) =>
  request.post('/user/userBankCard', body, options)

export const deleteBankCards = (ids: IdList, options?: RequestOptions) =>
  request.delete('/user/userBankCard', { ...options, data: { ids: toIdCsv(ids) } })

export const getFaceAuthUrl = (options?: RequestOptions) =>
  request.get('/user/faceAuth', options).then((answer) => ({
    ...presentTextsOf(answer, 'url'),
    ...presentNumbersOf(answer, 'expire_in'),
  }))

export const getRealAuthStatus = (options?: RequestOptions) =>
  request
    .get('/user/realAuthStatus', options)
    .then((answer) => presentNumbersOf(answer, 'auth_status'))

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
  const { total, list } = toList(toUserPhoto)(answer)
  return { total, list: filterAuditPassed(list) }
}
