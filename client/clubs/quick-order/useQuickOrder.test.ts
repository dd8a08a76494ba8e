import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope, nextTick, reactive, ref } from 'vue'
import { getMyStoreCards } from '@/client/core/api/club'
import { getTalentGames, getTalentTeammates, type Teammate } from '@/client/core/api/talent'
import { getTalentOrderList } from '@/client/core/api/talentOrder'
import { getBalance, type UserBalance } from '@/client/core/api/user'
import type { UserInfo } from '@/client/core/api/userRecords'
import { ApiError } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useUserStore } from '@/client/core/stores/user'
import { getUsableCoupons } from '@/client/ordering/vouchers/couponApi'
import { eventually } from '@/standins/eventually'
import { placeTalentOrder } from '../talents/talentApi'
import { useQuickOrder } from './useQuickOrder'

vi.mock('@/client/core/api/club')
vi.mock('@/client/core/api/talent')
vi.mock('@/client/core/api/talentOrder')
vi.mock('@/client/core/api/user')
vi.mock('@/client/core/http/toast')
vi.mock('../talents/talentApi')
vi.mock('@/client/ordering/vouchers/couponApi', async (original) => ({
  ...(await original()),
  getUsableCoupons: vi.fn(),
}))

const anyCompany = [{ id: 1 }, { id: 2 }, { id: 3 }]
const ranked = { id: 61, name: '上分', price: 30, club_service_id: 41, companion: anyCompany }
const casual = { ...ranked, id: 62, name: '娱乐', price: 20, club_service_id: 42 }
const duos = [63, 64].map((id) => ({ ...ranked, id, companion: [{ id: 2 }] }))
const skill = { id: 6, club_service_id: 41, services: [ranked, casual, ...duos] }
const mates = [
  { talent_uid: 7, price: 0 },
  { talent_uid: 8, price: 40 },
  { talent_uid: 9, price: 50 },
] as Teammate[]
const dear = { talent_uid: 8, price: 40 } as Teammate
const card = { user_card_id: 3, card_name: '云朵卡', balance: 120, discount: 85 }
const voucher = {
  ...{ id: 4, status: 1, face_value_zs: 50, name: '代金券', expire_at: '' },
  ...{ cover: '', remark: '', used_at: '', used_order_no: '', clubs: [] },
}

const open = ref(false)
let scope: EffectScope
let order: ReturnType<typeof useQuickOrder>

beforeEach(async () => {
  vi.resetAllMocks()
  vi.mocked(getMyStoreCards).mockResolvedValue({ list: [card] })
  vi.mocked(getTalentTeammates).mockResolvedValue({ total: 3, list: mates })
  vi.mocked(getTalentGames).mockResolvedValue([])
  vi.mocked(getTalentOrderList).mockResolvedValue({ total: 0, list: [] })
  vi.mocked(getUsableCoupons).mockResolvedValue({ total: 1, list: [voucher] })
  vi.mocked(getBalance).mockResolvedValue({ zs: 500 } as UserBalance)
  vi.mocked(placeTalentOrder).mockResolvedValue({ order_no: 'LM1' })
  setActivePinia(createPinia())
  useUserStore().profile = { uid: 5 } as UserInfo
  scope?.stop()
  scope = effectScope()
  open.value = false
  const props = reactive({ clubId: 1, talentId: 501, skill })
  order = scope.run(() => useQuickOrder(open, props)) as typeof order
  await show(true)
})

async function show(shown: boolean) {
  open.value = shown
  await settled()
}
async function settled() {
  await nextTick()
  await eventually(() => expect(order.payment.loadingCards.value).toBe(false))
  await eventually(() => expect(order.loadingTeammates.value).toBe(false))
}

test('the card takes its discount first, then the voucher its part, and the balance has to cover the rest', async () => {
  order.chooseCompanion(3)
  await settled()
  for (const uid of [8, 7, 9]) order.toggleTeammate(uid)
  order.quantity.value = 2
  expect([order.listPrice.value, order.afterCard.value]).toEqual([200, 170])
  expect(order.shortBalance.value).toBe('店存卡余额不足')
  order.vouchers.select(4)
  expect([order.due.value, order.shortBalance.value]).toEqual([120, ''])

  order.remark.value = ' 会报点 '
  expect(await order.submitQuickOrder()).toBe('LM1')
  expect(placeTalentOrder).toHaveBeenCalledExactlyOnceWith(
    {
      ...{ service_id: 61, quantity: 2, add_price: 0, companion_type: 3, remark: '会报点' },
      ...{ pay_type: 4, user_card_id: 3, teammate_uids: '8,7', coupon_id: 4 },
    },
    expect.anything(),
  )
})

test('teammates are asked for once for each real change, and never just by opening', async () => {
  const asked = () => vi.mocked(getTalentTeammates).mock.calls.length
  expect(asked()).toBe(0)
  order.chooseCompanion(2)
  await settled()
  order.chooseCompanion(2)
  order.toggleTeammate(7)
  expect([asked(), order.canSubmit.value]).toEqual([1, true])

  order.chooseCompanion(3)
  await settled()
  expect([asked(), order.chosenUids.value]).toEqual([2, []])
  order.toggleTeammate(7)
  await show(false)
  await show(true)
  expect([asked(), order.teammates.value, order.chosenUids.value]).toEqual([2, mates, []])

  // The other service begins alone again.
  order.chooseService(62)
  await settled()
  expect([asked(), order.companion.value.id, order.canSubmit.value]).toEqual([2, 1, true])
  for (const id of [63, 64, 64]) order.chooseService(id)
  await settled()
  expect([asked(), order.canSubmit.value]).toEqual([4, false])
})

test('an order that is paid is a success, even if the balance stays unknown', async () => {
  vi.mocked(getBalance).mockRejectedValue(new Error('offline'))
  expect(await order.submitQuickOrder()).toBe('LM1')
})

test('an order whose answer is lost is found in the list, whatever it cost', async () => {
  order.vouchers.select(4)
  expect(order.due.value).toBe(0)
  const earlier = { order_no: 'LM1', status: 0, quantity: 1 }
  const placed = { ...earlier, order_no: 'LM2' }
  const ofCustomerService = { order_no: 'LM3', status: 6, quantity: 1 }
  const ofAnother = { ...placed, order_no: 'LM4', talents: [{ talent_id: 502 }] }
  vi.mocked(getTalentOrderList)
    .mockResolvedValueOnce({ total: 1, list: [earlier] })
    .mockResolvedValue({ total: 4, list: [ofAnother, ofCustomerService, placed, earlier] })
  vi.mocked(placeTalentOrder).mockRejectedValue(new ApiError(-1, '网络异常'))
  expect(await order.submitQuickOrder()).toBe('LM2')
})

test('a price that the talent has raised is shown before it is paid', async () => {
  const services = [{ ...ranked, price: 100 }]
  const game = { game_id: 1, game_name: '', list: [{ ...skill, mode_id: 1, services }] }
  vi.mocked(getTalentGames).mockResolvedValue([game])
  expect([order.listPrice.value, await order.submitQuickOrder()]).toEqual([30, undefined])
  expect(placeTalentOrder).not.toHaveBeenCalled()
  expect([order.listPrice.value, await order.submitQuickOrder()]).toEqual([100, 'LM1'])
})

test.each([
  [
    'a teammate',
    () =>
      vi
        .mocked(getTalentTeammates)
        .mockResolvedValue({ total: 1, list: [{ ...dear, price: 470 }] }),
  ],
  [
    'the card',
    () => vi.mocked(getMyStoreCards).mockResolvedValue({ list: [{ ...card, discount: 100 }] }),
  ],
])('a price that %s has changed is shown before it is paid', async (_, change) => {
  order.chooseCompanion(2)
  await settled()
  order.toggleTeammate(dear.talent_uid)
  change()
  expect(await order.submitQuickOrder()).toBeUndefined()
  expect(placeTalentOrder).not.toHaveBeenCalled()
})

test('an order is not placed once its dialog is closed, also while the price is read again', async () => {
  const placed = order.submitQuickOrder()
  open.value = false
  expect(await placed).toBeUndefined()
  // It still gets clicks while it fades out.
  expect(await order.submitQuickOrder()).toBeUndefined()
  expect(placeTalentOrder).not.toHaveBeenCalled()
  expect(showToast).not.toHaveBeenCalled()
})

test('a voucher that was used elsewhere is not offered again', async () => {
  order.vouchers.select(voucher.id)
  vi.mocked(placeTalentOrder).mockRejectedValue(new ApiError(1, '代金券不可用'))
  vi.mocked(getUsableCoupons).mockResolvedValue({ total: 0, list: [] })
  await order.submitQuickOrder()
  await eventually(() => expect(order.vouchers.couponId.value).toBe(0))
})

test('an order that was refused keeps every choice', async () => {
  vi.mocked(placeTalentOrder).mockRejectedValue(new ApiError(1, '余额不足'))
  order.quantity.value = 3
  expect(await order.submitQuickOrder()).toBeUndefined()
  expect([order.quantity.value, order.canSubmit.value]).toEqual([3, true])
})
