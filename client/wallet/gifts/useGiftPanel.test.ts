import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { ApiError } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useUserStore } from '@/client/core/stores/user'
import { getGiftCatalog, getGiftCategories, sendGift } from './giftApi'
import type { GiftCatalogItem } from './records'
import { setGiftRechargeHandler, useGiftPanel } from './useGiftPanel'

vi.mock('./giftApi')
vi.mock('@/client/core/http/toast')
vi.mock('@/client/core/dialogs/appConfirm')

const gift = { gift_catalog_id: 5, name: '星愿瓶', diamonds: 188 } as GiftCatalogItem
const person = (uid: number) => ({ uid, nickname: `用户${uid}` })
const [self, first, second] = [person(1), person(2), person(3)] as const
const settled = () => new Promise((resolve) => setTimeout(resolve))

let panel: ReturnType<typeof useGiftPanel>
beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  const user = useUserStore()
  user.$patch({ profile: { uid: 1 }, balance: { zs: 400 } })
  user.refreshBalance = vi.fn(async () => {})
  vi.mocked(sendGift).mockResolvedValue({})
  vi.mocked(getGiftCategories).mockResolvedValue([{ category_id: 1, name: '心意' }])
  vi.mocked(getGiftCatalog).mockResolvedValue([gift])
  vi.mocked(showAppConfirm).mockResolvedValue(true)
  panel = useGiftPanel()
})

async function choose(target: Parameters<typeof panel.openGiftPanel>[0]) {
  panel.openGiftPanel(target)
  await settled()
  panel.selectGift(gift)
}

test.each([
  [[self, first], '用户2'],
  [[self, first, second], ''],
  [[self], ''],
])('among %o, "%s" is chosen already', async (candidates, label) => {
  await choose({ kind: 'room-all', candidates })
  expect([panel.targetLabel, panel.canSend]).toEqual([label, label !== ''])
})

test('who leaves the room can be given nothing', async () => {
  const members = reactive([first, second])
  await choose({ kind: 'room-all', candidates: () => members })
  panel.selectedTargetUid = 3
  expect([panel.targetLabel, panel.canSend]).toEqual(['用户3', true])
  members.pop()
  expect([panel.targetLabel, panel.canSend]).toEqual(['', false])
})

test('a gift on its way stays with its receiver, and leaves the next opening alone', async () => {
  let arrive = () => {}
  vi.mocked(sendGift).mockReturnValue(new Promise((resolve) => (arrive = () => resolve({}))))
  await choose({ kind: 'user', ...first, roomId: ' 107 ' })
  panel.quantity = 2
  const sent = panel.confirmAndSend()
  await settled()
  expect(panel.canSend).toBe(false)
  panel.closeGiftPanel()
  await choose({ kind: 'user', ...second })
  arrive()
  await sent

  const order = { gift_catalog_id: 5, quantity: 2, pay_type: 3, receiver_uid: 2, room_id: 107 }
  expect(vi.mocked(sendGift).mock.lastCall?.[0]).toMatchObject(order)
  expect([panel.lastGiftSentReceiverUid, panel.giftSentEpoch]).toEqual([2, 1])
  expect([panel.open, panel.targetLabel, panel.selectedGift]).toEqual([true, '用户3', gift])
})

test.each([
  ['too few diamonds here', 3, undefined, true, undefined],
  ['too few for the server', 1, '账户钻石不足', true, undefined],
  ['another refusal', 1, '对方已注销', false, '对方已注销'],
])('%s', async (_, quantity, refusal, recharges, toast) => {
  const recharge = vi.fn()
  setGiftRechargeHandler(recharge)
  if (refusal) vi.mocked(sendGift).mockRejectedValue(new ApiError(1, refusal))
  await choose({ kind: 'user', ...first })
  panel.quantity = quantity
  await panel.confirmAndSend()
  expect(recharge).toHaveBeenCalledTimes(Number(recharges))
  expect(vi.mocked(showToast).mock.lastCall?.[0]).toBe(toast)
  expect([panel.open, panel.selectedGift, panel.sending]).toEqual([true, gift, false])
})

test('a gift whose answer gets lost is sent once more, by its key', async () => {
  vi.mocked(sendGift).mockRejectedValueOnce(new ApiError(-1, '请求超时'))
  await choose({ kind: 'user', ...first })
  await panel.confirmAndSend()
  const [sent, again] = vi.mocked(sendGift).mock.calls.map(([order]) => order)
  expect(again).toEqual(sent)
  expect(vi.mocked(showToast).mock.calls).toEqual([['赠送成功', 'success']])
})

test('a gift that may have been given keeps its key, until another one is wanted or refused', async () => {
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout'] })
  const lost = new ApiError(-1, '请求超时')
  const outcomes = [lost, lost, new ApiError(1, '对方已注销'), lost, lost]
  const keys: string[] = []
  vi.mocked(sendGift).mockImplementation(async ({ idempotency_key }) => {
    if (keys.at(-1) !== idempotency_key) keys.push(idempotency_key)
    throw outcome
  })
  const opening = choose({ kind: 'user', ...first })
  await vi.runAllTimersAsync()
  await opening
  let outcome = lost
  const tried: number[] = []
  for (const [place, next] of outcomes.entries()) {
    outcome = next
    if (place === 4) panel.quantity = 2
    const sent = panel.confirmAndSend()
    await vi.runAllTimersAsync()
    await sent
    tried.push(keys.length)
  }
  vi.useRealTimers()
  expect(tried).toEqual([1, 1, 1, 2, 3])
})

test('of two categories pressed quickly, the last one shows', async () => {
  await choose({ kind: 'user', ...first })
  const slow = new Promise<GiftCatalogItem[]>((resolve) => setTimeout(resolve, 5, []))
  vi.mocked(getGiftCatalog).mockReturnValueOnce(slow)
  panel.selectCategory(1)
  panel.selectCategory(2)
  await slow
  await settled()
  expect([panel.activeCategoryId, panel.gifts, panel.loading]).toEqual([2, [gift], false])
})
