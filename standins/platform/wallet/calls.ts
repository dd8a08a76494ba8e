/*
 * Answers the wallet's requests: balances and log, the exchange of charm coins for diamonds, bank
 * cards and recharges. An exchange goes through book, so that balance and log move together. A
 * recharge is only registered here, as unpaid and under its order number; the diamonds are booked
 * when the payment page of that order is opened. The client learns of it by asking for payStatus,
 * which reads the same record.
 */
import { type Calls, Refusal } from '../api/call'
import { gameOrders } from '../orders/rules'
import { showOnPhone } from '../outside/phone'
import { charmRates } from './rates'
import { book } from './rules'

/**
 * The ids count from 1. 500 coins at 10 for a diamond give a zs_amount of 50.
 */
const exchangePackages = [100, 500, 1000].map((star_amount, place) => ({
  id: place + 1,
  name: '',
  star_amount,
  zs_amount: star_amount / charmRates.ml2zs,
}))

/**
 * The name promises ten diamonds for each yuan, 6,480 for 648, so its factor must agree with the
 * one in createOrder.
 */
const rechargePackages = [6, 30, 68, 198, 328, 648].map((price, place) => ({
  id: place + 1,
  name: `${(price * 10).toLocaleString('zh-CN')} 钻石`,
  price,
}))

export const walletCalls: Calls = {
  'GET /user/balance': ({ account: { zs, ml, spend_zs } }) => ({ zs, ml, spend_zs }),

  'GET /user/pendingSettlement': ({ world, user, account }) => {
    // An order with several talents counts with its whole pay_price for each of them.
    const running = gameOrders(world).filter(
      ({ status, talent_uids }) => status === 2 && talent_uids.includes(user.uid),
    )
    return { total_ml: running.reduce((sum, { pay_price }) => sum + pay_price, account.gift_coins) }
  },

  'GET /user/walletLog': ({ input, account }) =>
    input.page(account.wallet_log.filter(({ code }) => code === input.text('code'))),

  'GET /user/exchangePackages': () => ({ list: exchangePackages }),

  'POST /user/exchange': ({ input, account }) => {
    const chosen = exchangePackages.find(({ id }) => id === input.number('package_id'))
    // A package decides the coins by itself; the amount counts only when no package has the given
    // id.
    const coins = chosen?.star_amount ?? Math.floor(input.number('amount'))
    const diamonds = Math.floor(coins / charmRates.ml2zs)
    // Nine coins or fewer come to no whole diamond and are refused. Both checks stand before the
    // first booking, so a refused exchange leaves balances and log as they were.
    if (diamonds <= 0) throw new Refusal('请输入正确的兑换数量')
    if (account.ml < coins) throw new Refusal('心币余额不足')
    book(account, 'ml', -coins, '兑换钻石')
    book(account, 'zs', diamonds, '心币兑换')
    return { zs_balance: account.zs, ml_balance: account.ml }
  },

  'GET /user/userBankCard': ({ account }) => account.bank_cards,

  'POST /user/userBankCard': ({ world, input, account }) => {
    account.bank_cards.push({
      id: ++world.lastId,
      real_name: input.text('real_name'),
      idcard: input.text('idcard'),
      bank_name: input.text('bank_name'),
      bank_card_no: input.text('bank_card_no'),
      bank_branch: input.text('bank_branch'),
      bank_mobile: input.text('bank_mobile'),
    })
  },

  'DELETE /user/userBankCard': ({ input, account }) => {
    const ids = input.ids('ids')
    account.bank_cards = account.bank_cards.filter(({ id }) => !ids.includes(id))
  },

  'GET /recharge/packages': () => rechargePackages,

  'POST /recharge/createOrder': ({ world, input, user }) => {
    const amount = input.number('amount')
    if (amount <= 0) throw new Refusal('请输入正确的充值金额')
    // The counter keeps two orders of the same millisecond apart.
    const order_no = `CZ${Date.now()}${++world.lastId}`
    const zs_amount = Math.floor(amount * 10)
    // The uid is kept because the payment page gets nothing but the order number and must find the
    // account from it.
    world.recharges.set(order_no, { uid: user.uid, zs_amount, is_paid: false })
    const channel = input.text('channel')
    const code = showOnPhone(world, `pay?order_no=${order_no}`)
    const pay_params = channel === 'wechat' ? { code_url: code } : { qr_code: code }
    return { order_no, amount, channel, pay_params, zs_amount }
  },

  'GET /recharge/payStatus': ({ world, input }) => {
    const recharge = world.recharges.get(input.text('order_no'))
    if (!recharge) throw new Refusal('充值订单不存在')
    const { is_paid, zs_amount } = recharge
    return { is_paid, status: is_paid ? 1 : 0, zs_amount }
  },
}
