import { toFiniteNumber, trimmedText } from '@/client/core/api/readers'

/** The two lists of the dispatch centre: requests that wait for talents, orders in service. */
export const dispatchTabs = [
  { value: 'dispatching', label: '派单中', searchPlaceholder: '昵称/UID/来源订单' },
  { value: 'inService', label: '进行中', searchPlaceholder: '昵称/UID/订单号' },
] as const
export type CsDispatchTab = (typeof dispatchTabs)[number]['value']

/** A buyer or talent inside a row, as the server sends them. */
interface RawUser {
  uid?: unknown
  custom_id?: unknown
  nickname?: unknown
  avatar?: unknown
}

export interface CsUserBrief {
  uid: number
  nickname: string
  avatar: string
}

export interface CsCustomerBrief extends CsUserBrief {
  /** Shown in place of the uid, when there is one. */
  customId: string
}

export function mapCsUserBrief(user: RawUser | null | undefined, fallbackUid: number): CsUserBrief {
  const uid = toFiniteNumber(user?.uid, fallbackUid)
  return {
    uid,
    nickname: trimmedText(user?.nickname) || (uid > 0 ? `用户 ${uid}` : '—'),
    avatar: trimmedText(user?.avatar),
  }
}

export const mapCsCustomerBrief = (
  user: RawUser | null | undefined,
  fallbackUid: number,
): CsCustomerBrief => ({
  ...mapCsUserBrief(user, fallbackUid),
  customId: String(user?.custom_id ?? '').trim(),
})

/** Who looks after a customer, when somebody does. */
export const staffNameOf = ({ csUid, csNickname }: { csUid: number; csNickname: string }) =>
  csUid > 0 ? csNickname || `客服 #${csUid}` : '—'
