import type { Pages } from '../outside/pages'
import { book } from './rules'

export const walletPages: Pages = {
  /** Opened from the QR code of a recharge order: whoever opens it pays. */
  pay: (world, query) => {
    const recharge = world.recharges.get(query.get('order_no') ?? '')
    const account = world.accounts.get(recharge?.uid ?? 0)
    if (!recharge || !account) return ['支付', '<p>订单不存在。</p>']
    if (!recharge.is_paid) book(account, 'zs', recharge.zs_amount, '钻石充值')
    recharge.is_paid = true
    return ['支付成功', `<output>${recharge.zs_amount} 钻石</output><p>已到账，请回到客户端。</p>`]
  },
}
