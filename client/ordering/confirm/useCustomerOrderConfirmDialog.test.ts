import { expect, test, vi } from 'vitest'
import type { UserOrderItem } from '@/client/orders/records/userOrderItem'
import { useCustomerOrderConfirmDialog } from './useCustomerOrderConfirmDialog'

const row = (fields: Partial<UserOrderItem>) =>
  ({ orderNo: 'A1', orderName: '群星峡谷', actualPayment: '200', ...fields }) as UserOrderItem

test.each([
  [
    { orderBody: ' 王冠 ', quantity: 3, quantityUnit: '局' },
    { body: '王冠', quantity: '3局' },
  ],
  [{ productTitle: '考核', productSubtitle: '星耀' }, { body: '考核: 星耀' }],
  [{ productTitle: '考核' }, { body: '考核' }],
  [{ productSubtitle: '星耀' }, { body: '群星峡谷' }],
])('a row of the order centre with %o asks to pay for %o', (fields, shown) => {
  const { openFromUserProfileOrder, payload } = useCustomerOrderConfirmDialog({})
  openFromUserProfileOrder(row(fields))
  expect(payload.value).toEqual({ order_no: 'A1', order_price: 200, quantity: undefined, ...shown })
})

test.each([
  [{ pay_price: 0, total_price: '180', price: 60 }, 180],
  [{ pay_price: 0, order_price: 0, price: 60 }, 0],
  [{ price: 60 }, 60],
  [{}, 0],
])('a row of the drawer with %o costs %d', (raw, price) => {
  const { openFromTalentOrder, payload } = useCustomerOrderConfirmDialog({})
  openFromTalentOrder({ orderNo: 'A1', title: '陪玩订单', quantity: '3局', raw })
  expect(payload.value).toMatchObject({ order_price: price, body: '陪玩订单' })
})

test('a payment that is answered late leaves the next order open', () => {
  const onConfirmed = vi.fn()
  const dialog = useCustomerOrderConfirmDialog({ onConfirmed })
  dialog.openFromUserProfileOrder(row({ clubId: 3 }))
  dialog.openFromUserProfileOrder(row({ orderNo: 'A2' }))
  dialog.handleConfirmed('A1')
  expect([dialog.open.value, dialog.clubId.value]).toEqual([true, undefined])
  dialog.handleConfirmed('A2')
  expect([dialog.open.value, dialog.payload.value]).toEqual([false, undefined])
  expect(onConfirmed).toHaveBeenCalledTimes(2)
})
