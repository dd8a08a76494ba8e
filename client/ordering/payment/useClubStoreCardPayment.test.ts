import { expect, test, vi } from 'vitest'
import { getMyStoreCards, type StoreCard } from '@/client/core/api/club'
import { buildPayParams } from '@/client/core/api/currency'
import { showToast } from '@/client/core/http/toast'
import { useClubStoreCardPayment } from './useClubStoreCardPayment'

vi.mock('@/client/core/api/club')
vi.mock('@/client/core/http/toast')

const card = (user_card_id: number, balance = 99): StoreCard => ({
  user_card_id,
  card_name: '云朵卡',
  balance,
})

/** A payment whose cards are loaded as often as there are answers. */
async function payment(...answers: (StoreCard[] | Error)[]) {
  const choice = useClubStoreCardPayment({ clubId: 1 })
  for (const answer of answers) await load(choice, answer)
  return choice
}
async function load(choice: ReturnType<typeof useClubStoreCardPayment>, answer: unknown) {
  if (answer instanceof Error) vi.mocked(getMyStoreCards).mockRejectedValueOnce(answer)
  else vi.mocked(getMyStoreCards).mockResolvedValueOnce({ list: answer as StoreCard[] })
  await choice.loadCards()
}

test.each([
  [[card(7), card(8)], 8],
  [[card(9)], 9],
  [[], undefined],
  [new Error('offline'), undefined],
])('after the card 8 was chosen, loading %o leaves %o', async (answer, left) => {
  const choice = await payment([card(7), card(8)])
  expect(choice.selectedCardId.value).toBe(7)
  choice.selectCard(8)
  await load(choice, answer)
  expect(choice.selectedCardId.value).toBe(left)
  expect(choice.paymentParams.value).toEqual(buildPayParams(left))
  expect([choice.loadingCards.value, choice.loadCardsFailed.value]).toEqual([
    false,
    answer instanceof Error,
  ])
})

test.each([
  [buildPayParams(), undefined],
  [buildPayParams(8), 8],
])('a published request stays paid by %o, whatever is loaded', async (published, shown) => {
  const choice = await payment([card(7), card(8)])
  choice.lockPayment(published)
  await load(choice, new Error('offline'))
  await load(choice, [card(7)])
  expect(choice.selectedCardId.value).toBe(shown)
  choice.selectCard(7)
  expect(choice.paymentParams.value).toEqual(published)

  choice.lockPayment(null)
  expect(choice.paymentParams.value).toEqual(buildPayParams())
})

test('of two loads the later one counts', async () => {
  const choice = await payment()
  const answers: ((list: StoreCard[]) => void)[] = []
  vi.mocked(getMyStoreCards).mockImplementation(
    () => new Promise((resolve) => answers.push((list) => resolve({ list }))),
  )
  const loads = [choice.loadCards(), choice.loadCards()]
  answers[1]?.([card(8)])
  await loads[1]
  answers[0]?.([card(7)])
  await loads[0]
  expect(choice.selectedCardId.value).toBe(8)
})

test.each([
  [7, 100, '店存卡余额不足'],
  [7, 99, ''],
  [7, 0, ''],
  [undefined, 100, ''],
  [undefined, 101, '钻石余额不足'],
])('by card %o and with 100 diamonds, %d wants: "%s"', async (id, amount, hint) => {
  const choice = await payment([card(7, 99)])
  choice.selectCard(id)
  expect(choice.getBalanceInsufficientHint(amount, 100)).toBe(hint)
})

test('whoever has been told that the cards can’t be read may pay by diamonds', async () => {
  vi.mocked(getMyStoreCards).mockRejectedValue(offline)
  const choice = await payment(offline)
  const pay = () => choice.isDueAsShown(() => choice.priceToPay(100))
  expect([choice.cardsUnknown.value, await pay(), choice.cardsUnknown.value]).toEqual([
    false,
    false,
    true,
  ])
  expect(await pay()).toBe(true)
  choice.selectCard(7)
  expect(await pay()).toBe(false)
})

const half = { ...card(7), discount: 50 }
const [offline, changed] = [new Error('offline'), '价格有变动，请确认后再下单']
test.each([
  ['cards that come only now', offline, [half], 50, changed],
  ['cards that come only now and take nothing off', offline, [card(7)], 100, undefined],
  ['a discount that has changed', [card(7)], [half], 50, changed],
  ['cards that are still unknown', offline, offline, 100, '店存卡信息加载失败，请稍后重试'],
  ['a card that is unknown by now', [half], offline, 50, '店存卡信息加载失败，请稍后重试'],
])(
  '%s: nobody pays but what is shown, and the way it is shown',
  async (_, first, next, due, told) => {
    vi.mocked(showToast).mockClear()
    const choice = await payment(first)
    const shown = choice.paymentParams.value
    const answer = vi.mocked(getMyStoreCards)
    if (next instanceof Error) answer.mockRejectedValueOnce(next)
    else answer.mockResolvedValueOnce({ list: next })
    expect(await choice.isDueAsShown(() => choice.priceToPay(100))).toBe(!told)
    expect(choice.priceToPay(100)).toBe(due)
    expect(vi.mocked(showToast).mock.lastCall?.[0]).toBe(told)
    if (!told) expect(choice.paymentParams.value).toEqual(shown)
  },
)
