import { expect, test } from 'vitest'
import type { WalletLogEntry } from './walletApi'
import { mapWalletLogEntry, withdrawFailureReason } from './walletLog'

test.each([
  [
    { remark: ' 群星峡谷 ', action_name: '下单' },
    { title: '群星峡谷', remark: '下单' },
  ],
  [
    { remark: '下单', action_name: ' 下单' },
    { title: '下单', remark: '' },
  ],
  [{ action_name: '签到' }, { title: '签到', remark: '' }],
  [{}, { id: 'record-4', title: '资产变动', time: '-', amount: 0, balance: 0 }],
  [
    { type: 2, amount: '-30' },
    { amount: 30, income: false },
  ],
  [
    { type: 1, amount: 30 },
    { amount: 30, income: true },
  ],
])('%o is shown as %o', (entry, row) =>
  expect(mapWalletLogEntry(entry as WalletLogEntry, 4)).toMatchObject(row),
)

test('only a withdrawal that failed has a reason', () => {
  const reasons = { reject_reason: ' 户名不符 ', pay_fail_reason: '银行维护' }
  const told = [0, 1, 2, 5].map((status) => withdrawFailureReason({ id: 1, status, ...reasons }))
  expect(told).toEqual(['', '', '户名不符', '银行维护'])
})
