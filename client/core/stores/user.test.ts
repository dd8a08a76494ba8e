import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { eventually } from '@/standins/eventually'
import { getTalentGames } from '../api/talent'
import { getBalance, getCurrentUserInfo, setOnlineMode } from '../api/user'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'
import { tellOrdersChanged } from './changedOrders'
import { useUserStore } from './user'

vi.mock('../api/user')
vi.mock('../api/talent')

let user: ReturnType<typeof useUserStore>

beforeEach(() => {
  vi.resetAllMocks()
  installFakeAppBridge()
  setActivePinia(createPinia())
  user = useUserStore()
})

test.each([
  [
    0,
    { online_status: 0 },
    { online_mode_name: '自动', online_status: 1, online_status_name: '在线' },
  ],
  [0, { online_status: 2 }, { online_mode_name: '自动', online_status: 2 }],
  [1, { online_status: 1 }, { online_mode_name: '隐身', online_status: 1 }],
] as const)(
  'mode %o with %o shows %o, also when the refresh fails',
  async (mode, before, shown) => {
    vi.mocked(getCurrentUserInfo).mockRejectedValue(new Error('away'))
    user.profile = { uid: 1, ...before }
    await user.updateOnlineMode(mode)
    expect(user.profile).toMatchObject({ online_mode: mode, ...shown })
  },
)

test('a refused mode changes nothing; at the start it is only logged', async () => {
  vi.mocked(setOnlineMode).mockRejectedValue(new Error('refused'))
  user.profile = { uid: 1, online_mode: 1 }
  await expect(user.updateOnlineMode(0)).rejects.toThrow('refused')
  await user.syncOnlineMode()
  expect(vi.mocked(setOnlineMode).mock.lastCall?.[0]).toEqual({ mode: 1 })
  expect(user.profile).toEqual({ uid: 1, online_mode: 1 })
})

test('the mode chosen last holds, however slow the start was', async () => {
  let answerStart = () => {}
  vi.mocked(setOnlineMode).mockReturnValueOnce(
    new Promise((resolve) => {
      answerStart = () => resolve(undefined)
    }),
  )
  vi.mocked(getCurrentUserInfo).mockRejectedValue(new Error('away'))
  user.profile = { uid: 1, online_mode: 0 }
  const start = user.syncOnlineMode()
  const choice = user.updateOnlineMode(1)
  answerStart()
  await Promise.all([start, choice])
  expect(vi.mocked(setOnlineMode).mock.calls.map(([sent]) => sent)).toEqual([
    { mode: 0 },
    { mode: 1 },
  ])
  expect(user.profile?.online_mode).toBe(1)
})

test('a balance that has changed is read in the other window, too, and not told back', async () => {
  const bridge = installFakeAppBridge()
  setActivePinia(createPinia())
  const { refreshBalance } = useUserStore()
  const readAs = (zs: number) => vi.mocked(getBalance).mockResolvedValue({ zs, ml: 0, spend_zs: 0 })
  bridge.emit('ownRecord', 'onChanged', 'balance')
  expect(getBalance).not.toHaveBeenCalled()
  readAs(100)
  await refreshBalance()
  await refreshBalance()
  expect(bridge.ownRecord.tellChanged).not.toHaveBeenCalled()
  readAs(90)
  await refreshBalance()
  expect(bridge.ownRecord.tellChanged.mock.calls).toEqual([['balance']])

  readAs(80)
  bridge.emit('ownRecord', 'onChanged', 'appearance')
  bridge.emit('ownRecord', 'onChanged', 'balance')
  await eventually(() => expect(useUserStore().balance?.zs).toBe(80))
  expect(getBalance).toHaveBeenCalledTimes(4)
  expect(bridge.ownRecord.tellChanged).toHaveBeenCalledOnce()
})

test('whoever becomes a talent knows what to take as soon as there is news', async () => {
  user.profile = { uid: 1 }
  vi.mocked(getCurrentUserInfo).mockResolvedValue({ uid: 1, club: { id: 4 } })
  const list = [{ mode_id: 1, club_service_ids: [5] }]
  vi.mocked(getTalentGames).mockResolvedValue([{ game_id: 1, game_name: 'x', list }])
  tellOrdersChanged()
  await eventually(() => expect(user.talentClubServiceIds).toEqual([5]))
})

test('talent games are asked for members of a club only; each service counts once', async () => {
  const mode = (mode_id: number, club_service_ids?: number[]) => ({ mode_id, club_service_ids })
  const list = [mode(1, [5, 3]), mode(2), mode(3, [3, 8])]
  vi.mocked(getTalentGames).mockResolvedValue([{ game_id: 1, game_name: 'x', list }])
  await user.refreshTalentGames()
  expect(getTalentGames).not.toHaveBeenCalled()

  user.profile = { uid: 1, club: { id: 4 } }
  await user.refreshTalentGames()
  expect(user.talentClubServiceIds).toEqual([5, 3, 8])
})

test.each([
  ['balance', getBalance, () => user.refreshBalance()],
  ['profile', getCurrentUserInfo, () => user.refreshProfile()],
] as const)(
  'a %s from before a change doesn’t come back with a late answer',
  async (record, read, refresh) => {
    let answerLate = () => {}
    vi.mocked(read as () => Promise<object>)
      .mockReturnValueOnce(new Promise((resolve) => (answerLate = () => resolve({ uid: 5 }))))
      .mockResolvedValueOnce({ uid: 305 })
      .mockRejectedValueOnce(new Error('away'))
    const before = refresh()
    await refresh()
    await expect(refresh()).rejects.toThrow('away')
    answerLate()
    await before
    expect(user[record]).toEqual({ uid: 305 })
  },
)
