import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import * as recharge from './rechargeApi'

test('diamonds are ordered, and paid by scanning a code', async () => {
  const { as, sends } = checkCalls(await openPlatform())
  as(people.customer)
  const [pack] = await recharge.getRechargePackages()
  const order = { package_id: pack?.id, amount: Number(pack?.price), channel: 'alipay' } as const
  const created = await recharge.createRechargeOrder(order)
  const { order_no } = created
  expect(recharge.rechargeQrText(created)).toContain(order_no)
  const status = recharge.getRechargePayStatus(order_no, { params: { scene: 'native' } })
  const wire = { scene: 'native', order_no }
  expect(await sends(status, 'GET /recharge/payStatus', wire)).toMatchObject({ is_paid: false })
})

test.each([
  [{ channel: 'wechat', pay_params: { code_url: ' w ', qr_code: 'a' } }, 'w'],
  [{ channel: 'wechat', pay_params: { qr_code: 'a' } }, ''],
  [{ channel: 'alipay' }, ''],
  [null, ''],
])('the order %j is paid by scanning %o', (answer, code) =>
  expect(recharge.rechargeQrText(recharge.toRechargeOrder(answer))).toBe(code),
)
