import { defineStore } from 'pinia'
import { computed, type Ref, ref } from 'vue'
import { errorText } from '@/shared/utils/errorText'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { getMyStoreCards, type StoreCard } from '../api/club'
import { getTalentGames, type TalentGame } from '../api/talent'
import {
  getBalance,
  getCurrentUserInfo,
  getHobbyList,
  getLevelInfo,
  type Hobby,
  type LevelInfo,
  setOnlineMode,
  type UserBalance,
} from '../api/user'
import { type UserInfo, userHasClub } from '../api/userRecords'
import { getAppBridge } from '../bridge/appBridge'
import { onFailedChange } from '../http/failedChange'
import { latestOnly } from '../http/latestOnly'
import type { RequestOptions } from '../http/request'
import { createLogger } from '../log/logger'
import { endSession, type LogoutReason } from '../session/endSession'
import { singleFlight } from '../session/singleFlight'
import { onOrdersChanged } from './changedOrders'

export type OnlineMode = 0 | 1

const logger = createLogger('用户')

const payments = [
  '/club/buyStoreCard',
  '/club/rechargeStoreCard',
  '/exam/placeOrder',
  '/gift/send',
  '/shop/purchase',
  '/talent/addPrice',
  '/talent/confirmOrder',
  '/talent/confirmRenewOrder',
  '/talent/placeOrder',
  '/talent/renewOrder',
  '/talent/selectTalents',
  '/user/exchange',
  '/withdraw/apply',
]
const profileChanges = ['/user/bindInvite', '/user/resetMobile', '/user/set', '/user/updateInfo']

/** The signed-in user as every screen sees them; the main window's bootstrap fills it. */
export const useUserStore = defineStore('user', () => {
  const profile = ref<UserInfo | null>(null)
  const balance = ref<UserBalance | null>(null)
  const levelInfo = ref<LevelInfo | null>(null)
  const hobbies = ref<Hobby[]>([])
  const talentGames = ref<TalentGame[]>([])
  const talentClubServiceIds = computed(() => collectServiceIds(talentGames.value))
  const storeCards = ref<StoreCard[]>([])
  const inTurn = createSerialQueue()
  const keepProfile = newestOf(profile)
  const keepBalance = newestOf(balance)
  const keepTalentGames = newestOf(talentGames)
  const keepStoreCards = newestOf(storeCards)
  const latestBalance = latestOnly()
  const latestProfile = latestOnly()

  const clubId = computed(() => {
    const id = profile.value?.club?.id
    return typeof id === 'number' && id > 0 ? id : null
  })
  const hasClub = computed(() => userHasClub(profile.value))
  const isDevelopment = computed(() => Boolean(profile.value?.is_dev))

  async function refreshProfile(options?: RequestOptions): Promise<UserInfo> {
    const fresh = await keepProfile(getCurrentUserInfo(options))
    logger.debug('用户资料已刷新', { uid: fresh.uid, clubId: fresh.club?.id ?? null })
    return fresh
  }

  async function refreshBalance(options?: RequestOptions): Promise<void> {
    const before = balance.value
    await keepBalance(getBalance(options))
    if (before && JSON.stringify(before) !== JSON.stringify(balance.value)) {
      getAppBridge()?.ownRecord.tellChanged('balance')
    }
  }
  getAppBridge()?.ownRecord.onChanged((record) => {
    if (record !== 'balance' || !balance.value) return
    keepBalance(getBalance({ silent: true })).catch(() => undefined)
  })

  /** Until it works, screens go on showing the balance that they have. */
  const updateBalance = (): Promise<void> =>
    latestBalance(refreshBalance({ silent: true }), updateBalance).catch(() => undefined)

  onFailedChange(payments, () => balance.value && updateBalance())
  // What others refuse or cancel is paid back.
  onOrdersChanged(() => balance.value && updateBalance())
  onFailedChange(profileChanges, () => {
    if (profile.value) refreshProfile({ silent: true }).catch(() => undefined)
  })

  async function refreshLevelInfo(options?: RequestOptions): Promise<void> {
    levelInfo.value = (await getLevelInfo(options)) ?? null
  }

  async function refreshHobbies(options?: RequestOptions): Promise<void> {
    hobbies.value = (await getHobbyList(options)).list
  }

  async function refreshTalentGames(options?: RequestOptions): Promise<void> {
    await keepTalentGames(hasClub.value ? getTalentGames({}, options) : Promise.resolve([]))
  }

  /** With a talent's games: they decide which requests the talent hears of at once. */
  async function updateProfile(): Promise<void> {
    const quiet = { silent: true }
    const reading = refreshProfile(quiet).then(() => refreshTalentGames(quiet))
    await latestProfile(reading, updateProfile).catch(() => undefined)
  }
  // Whoever has passed an exam can take more, or is a talent only now.
  onOrdersChanged(() => profile.value && updateProfile())

  async function refreshStoreCards(options?: RequestOptions): Promise<void> {
    await keepStoreCards(getMyStoreCards({}, options).then(({ list }) => list))
  }

  /** In turn, or a slow server would let the mode of the start win over the one just chosen. */
  const updateOnlineMode = (mode: OnlineMode, options?: RequestOptions): Promise<void> =>
    inTurn(() => changeOnlineMode(mode, options))

  async function changeOnlineMode(mode: OnlineMode, options?: RequestOptions): Promise<void> {
    await setOnlineMode({ mode }, options)
    applyOnlineMode(mode)
    try {
      await refreshProfile({ ...options, silent: true })
      applyOnlineMode(mode)
    } catch (failure) {
      logger.warn('在线模式同步后刷新用户资料失败', { error: errorText(failure) })
    }
  }

  /** Tells the server at every start the mode that the profile has: the invisible stay invisible. */
  async function syncOnlineMode(options?: RequestOptions): Promise<void> {
    try {
      await updateOnlineMode(profile.value?.online_mode === 1 ? 1 : 0, options)
    } catch (failure) {
      logger.warn('在线模式启动同步失败', { error: errorText(failure) })
    }
  }

  function applyOnlineMode(mode: OnlineMode): void {
    if (profile.value) profile.value = withOnlineMode(profile.value, mode)
  }

  function reset(): void {
    profile.value = null
    balance.value = null
    levelInfo.value = null
    hobbies.value = []
    talentGames.value = []
    storeCards.value = []
  }

  const logout = singleFlight(({ reason = 'manual' }: { reason?: LogoutReason } = {}) =>
    endSession(reason, reset),
  )

  return {
    profile,
    balance,
    levelInfo,
    hobbies,
    talentGames,
    talentClubServiceIds,
    storeCards,
    clubId,
    hasClub,
    isDevelopment,
    refreshProfile,
    refreshBalance,
    updateBalance,
    refreshLevelInfo,
    refreshHobbies,
    refreshTalentGames,
    updateProfile,
    refreshStoreCards,
    updateOnlineMode,
    syncOnlineMode,
    reset,
    isDevelopmentUser: () => isDevelopment.value,
    logout,
  }
})

/** Every change reads the record again, and a slow answer from before the change comes too late. */
function newestOf<Value>(record: Ref<Value | null>) {
  let reads = 0
  let newest = 0
  return async <Fresh extends Value | undefined>(reading: Promise<Fresh>): Promise<Fresh> => {
    const turn = ++reads
    const fresh = await reading
    // An empty answer is no news: whoever pays would be told that they have nothing.
    if (turn > newest && fresh) {
      newest = turn
      record.value = fresh
    }
    return fresh
  }
}

const collectServiceIds = (games: TalentGame[]) => [
  ...new Set(
    games
      .flatMap(({ list }) => list ?? [])
      .flatMap(({ club_service_ids }) => club_service_ids ?? []),
  ),
]

/** Whoever leaves invisibility is seen online at once, before the server says so. */
function withOnlineMode(profile: UserInfo, mode: OnlineMode): UserInfo {
  const online_mode_name = mode === 1 ? '隐身' : '自动'
  const appears = mode === 0 && profile.online_status === 0
  return {
    ...profile,
    online_mode: mode,
    online_mode_name,
    ...(appears && { online_status: 1, online_status_name: '在线' }),
  }
}
