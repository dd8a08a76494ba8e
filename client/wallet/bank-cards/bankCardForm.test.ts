import { expect, test } from 'vitest'
import { bankCardFields, completeBankCard, emptyBankCard } from './bankCardForm'

test('a card is complete once every field says something', () => {
  const card = emptyBankCard()
  for (const { key } of bankCardFields) {
    card[key] = '  '
    expect(completeBankCard(card)).toBeUndefined()
    card[key] = ` ${key} `
  }
  expect(completeBankCard(card)).toMatchObject({ real_name: 'real_name', idcard: 'idcard' })
})
