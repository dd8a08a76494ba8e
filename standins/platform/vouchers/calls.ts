import type { Calls } from '../api/call'
import { accountOf } from '../people/rules'
import type { World } from '../world'
import type { Voucher } from './records'
import { canPay, orderPaidWith, statusOf } from './rules'

export const voucherCalls: Calls = {
  'GET /coupon/myCoupons': ({ world, input, account }) =>
    input.page(account.vouchers.map((voucher) => voucherOf(world, voucher))),

  'POST /coupon/userCoupons': ({ world, input }) => {
    const [type, club_id] = [input.number('type'), input.number('club_id')]
    const amount = input.has('pay_amount') ? input.number('pay_amount') : Number.POSITIVE_INFINITY
    const found = accountOf(world, input.number('uid')).vouchers.filter((voucher) =>
      canPay(world, voucher, { type, club_id, amount }),
    )
    return { list: found.map((voucher) => voucherOf(world, voucher)) }
  },
}

function voucherOf(world: World, voucher: Voucher) {
  const { club_ids, least_amount, ...shown } = voucher
  const order = orderPaidWith(world, voucher)
  return {
    ...shown,
    cover: `${world.origin}/images/emblem/${voucher.type === 1 ? 'star' : 'gem'}-${voucher.id}.svg`,
    status: statusOf(world, voucher),
    remark: least_amount > 0 ? `满 ${least_amount} 钻石可用` : '',
    clubs: club_ids.map((id) => ({ id, name: world.clubs.get(id)?.name })),
    used_at: order?.pay_time ?? '',
    used_order_no: order?.order_no ?? '',
  }
}
