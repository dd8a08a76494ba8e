/*
 * Answers the requests about withdrawals, from the contract to the application. An application
 * takes the coins at once and puts an undecided withdrawal at the head of the account's list. The
 * decision comes later through withdrawalControl, which takes the first entry for the newest and
 * books the coins back unless it was paid.
 */
import { type Calls, Refusal } from '../api/call'
import { showOnPhone } from '../outside/phone'
import { charmRates } from '../wallet/rates'
import { book } from '../wallet/rules'
import { contractSteps, newWithdrawal } from './rules'

const leastYuan = 10

const packages = [10, 50, 100].map((rmb_amount, place) => ({
  id: place + 1,
  name: '',
  star_amount: rmb_amount * charmRates.ml2rmb,
  rmb_amount,
}))

export const withdrawalCalls: Calls = {
  'GET /contract/status': ({ world, user, account: { contract_status } }) => ({
    status: contract_status,
    status_name: contractSteps.get(contract_status),
    qrcode_url: showOnPhone(world, `contract?uid=${user.uid}`),
    fail_reason: '',
  }),

  'GET /withdraw/packages': () => ({ list: packages }),

  'GET /withdraw/list': ({ input, account }) => input.page(account.withdrawals),

  'POST /withdraw/apply': ({ world, input, account }) => {
    if (account.contract_status !== 6) throw new Refusal('请先完成签约认证')
    const chosen = packages.find(({ id }) => id === input.number('package_id'))
    const ml_amount = chosen?.star_amount ?? input.number('amount')
    const rmb_amount = ml_amount / charmRates.ml2rmb
    // 105 coins would be 10.5 yuan and are refused; NaN fails here too.
    if (!Number.isInteger(rmb_amount)) throw new Refusal('提现金额须为整数元')
    if (rmb_amount < leastYuan) throw new Refusal(`最低提现 ${leastYuan} 元`)
    if (account.ml < ml_amount) throw new Refusal('心币余额不足')
    // Booked only after all the checks, since nothing here would undo it.
    book(account, 'ml', -ml_amount, '心币提现')
    account.withdrawals.unshift(newWithdrawal(world, { ml_amount, rmb_amount }))
  },
}
