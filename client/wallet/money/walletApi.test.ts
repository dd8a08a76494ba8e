import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { bindBankCard, deleteBankCards, getBalance, getBankCards } from '@/client/core/api/user'
import * as wallet from './walletApi'

const platform = await openPlatform()
checkCalls(platform).as(people.talent)

test('a talent turns charm into diamonds', async () => {
  const before = await getBalance()
  await wallet.getPendingSettlement()
  const [pack] = (await wallet.getExchangePackages()).list
  const exchanged = await wallet.exchangeCharm({ package_id: pack?.id ?? 0 })
  expect(exchanged.zs_balance).toBe((before?.zs ?? 0) + (pack?.zs_amount ?? 0))
  const log = await wallet.getWalletLog({ code: 'ml', page: 1, size: 10 })
  expect(log.list[0]).toMatchObject({ balance: exchanged.ml_balance })
})

test('a bank card is bound and forgotten again', async () => {
  const card = {
    real_name: '星野辰',
    idcard: '110101199001011234',
    bank_name: '江城银行',
    bank_card_no: '6222000000000001',
    bank_branch: '滨江支行',
    bank_mobile: '13800000002',
  }
  await bindBankCard(card)
  const cards = await getBankCards()
  expect(cards.at(-1)).toMatchObject(card)
  await deleteBankCards(cards.map(({ id }) => id))
  expect(await getBankCards()).toEqual([])
})
