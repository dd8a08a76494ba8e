import type { Pages } from '../outside/pages'
import { contractSteps } from './rules'

export const withdrawalPages: Pages = {
  /** Opened from the QR code of the contract: each time it goes one step on. */
  contract: (world, query) => {
    const account = world.accounts.get(Number(query.get('uid')))
    if (!account) return ['提现签约', '<p>用户不存在。</p>']
    const steps = [...contractSteps.keys()]
    account.contract_status = steps.find((step) => step > account.contract_status) ?? 6
    const name = contractSteps.get(account.contract_status)
    return ['提现签约', `<output>${name}</output><p>请回到客户端，再次点击提现。</p>`]
  },
}
