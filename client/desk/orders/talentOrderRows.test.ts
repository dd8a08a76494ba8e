import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import {
  getTalentOrderList,
  TalentOrderRole,
  TalentOrderStatus,
} from '@/client/core/api/talentOrder'
import { useOrderUnreadStore } from '@/client/core/stores/orderUnread'
import { eventually } from '@/standins/eventually'
import {
  canCancelAsBuyer,
  orderCompanionCount,
  orderDisplayTitle,
  orderRemarkOf,
  orderTalentsOf,
  talentOrderRoleFor,
  talentOrderStatusOf,
} from './talentOrderRows'
import { useOrderDrawer } from './useOrderDrawer'

vi.mock('@/client/core/api/talentOrder', { spy: true })

test.each([
  ['2', 2],
  [7, null],
  [-1, null],
  [1.5, null],
  [undefined, null],
])('the status %o is %o', (status, expected) =>
  expect(talentOrderStatusOf({ status })).toBe(expected),
)

test.each([
  [{ service_name: ' ', title: ' 峡谷 ', body: '排位' }, '峡谷: 排位'],
  [{ service_name: '上分', title: '峡谷', body: '排位' }, '上分'],
  [{ title: ' ', body: '排位', game_name: '棋局' }, '排位'],
  [{ title: '峡谷', game_name: '棋局' }, '峡谷'],
  [{ game_name: '棋局' }, '棋局'],
  [{}, '陪玩订单'],
])('the row %o is titled %s', (row, title) => expect(orderDisplayTitle(row)).toBe(title))

test('a remark may lie in the detail', () => {
  expect(orderRemarkOf({ remark: ' ', detail: { remark: ' 带麦 ' } })).toBe('带麦')
  expect(orderRemarkOf({ detail: null })).toBe('')
})

test.each([
  [{ talents: [], talent: [{ uid: 0, nickname: '辰' }] }, [{ name: '辰' }]],
  [
    { talents: null, detail: { talent: ['x', { uid: null, talent_uid: 42, nickname: '遥' }] } },
    [{ uid: 42, name: '遥' }],
  ],
  [{ talents: [{ uid: 1, nickname: ' ' }], detail: { talents: [{ nickname: '辰' }] } }, []],
  [{}, []],
])('%o shows the talents %o', (row, talents) => expect(orderTalentsOf(row)).toEqual(talents))

test.each([
  [{ companion_count: '3' }, 0, 3],
  [{ companion_type: 2 }, 0, 2],
  [{ companion_count: null, companion_type: 2, detail: { companion_count: 4.9 } }, 0, 4],
  [{ companion_count: 0.5 }, 5, 1],
  [{ companion_count: 0 }, 2, 2],
  [{}, 0, 1],
])('%o with %d talents shown has %d companions', (row, shown, count) =>
  expect(orderCompanionCount(row, shown)).toBe(count),
)

test.each([
  [TalentOrderRole.BUYER, TalentOrderStatus.PENDING_ACCEPT, false, true],
  [TalentOrderRole.BUYER, TalentOrderStatus.COMPLETED, true, true],
  [TalentOrderRole.BUYER, TalentOrderStatus.ACCEPTED, false, false],
  [TalentOrderRole.TALENT, TalentOrderStatus.PENDING_ACCEPT, true, false],
])('as %s, status %d, to confirm %s: cancel %s', (role, status, needsCustomerConfirm, can) =>
  expect(canCancelAsBuyer({ status, needsCustomerConfirm }, role)).toBe(can),
)

test('members of a club begin with the orders they serve', () => {
  expect([true, false].map(talentOrderRoleFor)).toEqual(['talent', 'buyer'])
})

test('opening the order drawer clears the badge until the recount is there', async () => {
  setActivePinia(createPinia())
  vi.mocked(getTalentOrderList).mockResolvedValue({ total: 2, list: [] })
  const badge = useOrderUnreadStore()
  badge.setCount(5)
  const drawer = useOrderDrawer()
  drawer.toggleOrderDrawer()
  expect([drawer.visible, badge.count]).toEqual([true, 0])
  await eventually(() => expect(badge.count).toBe(4))
  drawer.toggleOrderDrawer()
  expect(drawer.visible).toBe(false)
})
