import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { loseAnswer, picture, until } from './support/client'
import { accountOf, startTogether } from './support/signIn'

const {
  platform,
  people: [{ page: buyerPage }, { page: talentPage }],
} = await startTogether('customer', 'talent')
const [buyer, talent] = [accountOf(platform, 'customer').uid, accountOf(platform, 'talent').uid]

const orders = [...platform.world.orders.values()].filter(({ uid, exam }) => uid === buyer && !exam)
const order = orders.find(({ status, talent_uids }) => status === 2 && talent_uids[0] === talent)
const unpaid = orders.find(({ status }) => status === 6)
if (!order || !unpaid) throw new Error('An order in service and an unpaid one are needed')

const go = (page: Page, path: string) => page.evaluate((path) => location.assign(`#${path}`), path)
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).click()
const diamonds = () => platform.world.accounts.get(buyer)?.zs ?? 0
/** The number behind a label, as the dialog shows it. */
async function shown(page: Page, label: string) {
  const [, amount = ''] =
    new RegExp(`${label}\\s*([\\d,]+)`).exec(await page.getByRole('dialog').innerText()) ?? []
  return Number(amount.replaceAll(',', ''))
}

/** Every text that a question has had since, also while it faded out. */
async function questionsOf(page: Page) {
  const shown = await page.evaluateHandle(() => {
    const texts = new Set<string | null | undefined>()
    const read = () =>
      texts.add(document.querySelector('[role=alertdialog] p')?.textContent?.trim())
    const changes = { subtree: true, childList: true, characterData: true }
    new MutationObserver(read).observe(document, changes)
    read()
    return texts
  })
  return () => shown.evaluate((texts) => [...texts].filter(Boolean))
}

test('the buyer pays for more service what was shown, and the talent hears of it', async () => {
  for (const page of [buyerPage, talentPage]) {
    await go(page, `/order-rooms/${order.room_id}?order_no=${order.order_no}`)
  }
  for (const page of [buyerPage, talentPage]) await page.getByText('2 人在线').waitFor()

  await press(buyerPage, '服务续时')
  const quantity = buyerPage.getByRole('spinbutton')
  for (const [typed, taken] of [
    ['1.3', '1.5'],
    ['1200', '999'],
    ['', '0.5'],
  ] as const) {
    await quantity.fill(typed)
    await quantity.blur()
    expect(await quantity.inputValue()).toBe(taken)
  }
  await quantity.fill('1.5')
  await buyerPage.getByRole('radio', { name: '钻石支付' }).click()
  await picture(buyerPage, 'order-renewal')
  const [price, before] = [await shown(buyerPage, '实付'), diamonds()]
  // Nobody should pay again because an answer gets lost.
  await loseAnswer(buyerPage, '/talent/renewOrder')
  await press(buyerPage, '确认续时')
  await buyerPage.getByText(`续单成功，已扣 ${price}钻石`).waitFor()
  expect(diamonds()).toBe(before - price)

  await talentPage.getByText('林间小鹿 续单了 1.5局，服务继续~').waitFor()
  await press(talentPage, '知道了')
  expect(await buyerPage.getByText('订单已续单').count()).toBe(0)
})

test('a refund is refused with a word, offered again, and agreed to while the room floats', async () => {
  async function offer(share: string) {
    await loseAnswer(talentPage, '/talent/createNegotiation')
    await press(talentPage, '发起协商')
    await talentPage.getByRole('radio', { name: share }).click()
    await talentPage.getByPlaceholder('说明退款原因').fill('第二局我掉线了，退你一部分。')
    await press(talentPage, '提交协商')
    await buyerPage.getByRole('alertdialog', { name: '陪玩发起协商退款' }).waitFor()
    await talentPage.getByRole('dialog').waitFor({ state: 'detached' })
  }

  await buyerPage.evaluate(() =>
    window.AppBridge?.preferences.patch({ interaction: { exitRoomBehavior: 'floatWindow' } }),
  )
  await offer('10%')
  // The key was meant for what the buyer wrote just then.
  await buyerPage.keyboard.press('Enter')
  // What is put off is asked again in the room.
  await press(buyerPage, '稍后处理')
  await go(buyerPage, '/wallet')
  await buyerPage.getByRole('heading', { name: '钱包' }).waitFor()
  await press(buyerPage, /^返回房间/)
  await press(buyerPage, '拒绝')
  await press(buyerPage, '取消')
  await press(buyerPage, '拒绝')
  await buyerPage.getByLabel('拒绝说明').fill('不用啦')
  await press(buyerPage, '确认拒绝')
  await talentPage.getByText('用户拒绝协商：不用啦').waitFor()

  await go(buyerPage, '/wallet')
  await buyerPage.getByRole('button', { name: /^返回房间/ }).waitFor()
  await offer('50%')
  await picture(buyerPage, 'order-refund')

  // What the server refuses stays to be answered.
  platform.control.break({ path: '/talent/acceptNegotiation', times: 1, code: 1, msg: '稍等' })
  const before = diamonds()
  await press(buyerPage, '同意退款')
  await buyerPage.getByText('稍等').waitFor()
  const told = Promise.all([
    buyerPage.getByText('已同意协商退款').waitFor(),
    talentPage.getByText(/^用户已同意协商/).waitFor(),
  ])
  await press(buyerPage, '同意退款')
  await told
  const refund = order.negotiation?.refund_amount ?? 0
  expect([refund > 0, diamonds()]).toEqual([true, before + refund])
  await buyerPage.getByText(`${diamonds().toLocaleString('zh-CN')} 颗`, { exact: true }).waitFor()
  await talentPage.getByText(`${order.pay_price}钻石`, { exact: true }).waitFor()
})

test('the order is over once both have agreed, and nobody ends by mistake what was renewed', async () => {
  await press(buyerPage, /^返回房间/)
  await press(buyerPage, '结束服务')
  await press(buyerPage, '确认结束')
  await buyerPage.getByText('您已确认结束，请等待其他成员确认。').waitFor()
  const question = talentPage.getByRole('alertdialog', { name: '结束服务确认' })
  await question.getByText('「林间小鹿」请求结束当前订单服务').waitFor()
  await picture(talentPage, 'order-end')

  await press(buyerPage, '知道了')
  await press(buyerPage, '服务续时')
  await buyerPage.getByText('您已确认结束服务，其他成员确认后，订单仍会结束。').waitFor()
  await picture(buyerPage, 'order-renewal-after-end')
  await press(buyerPage, '确认续时')
  await talentPage.getByText('林间小鹿 续单了 0.5局，服务继续~').waitFor()
  await question.waitFor({ state: 'detached' })
  await press(talentPage, '知道了')

  await press(buyerPage, '查看结束进度')
  const questions = await questionsOf(buyerPage)
  await talentPage.getByText('1/2 已确认').waitFor()
  await press(talentPage, '确认结束服务')
  const pages = [buyerPage, talentPage]
  const told = Promise.all(pages.map((page) => page.getByText('订单已完成').waitFor()))
  await press(talentPage, '确认结束')
  await told
  for (const page of pages) await page.waitForURL(({ hash }) => hash.startsWith('#/orders'))
  expect(order.status).toBe(3)
  // While it closes, nobody reads a question that is over.
  expect(await questions()).toEqual(['您已确认结束，请等待其他成员确认。'])
})

test('an order of customer service costs what the last question says', async () => {
  await go(buyerPage, '/orders?tab=my-order')
  await press(buyerPage, '确认订单')
  await buyerPage.getByRole('radio', { name: '海湾卡' }).click()
  await buyerPage.getByRole('checkbox', { name: '代金券' }).click()
  const price = await shown(buyerPage, '应付金额')
  await picture(buyerPage, 'order-confirmation')
  await press(buyerPage, '确认并支付')
  const question = `确认支付 ${price} 钻石 完成此订单？`
  await buyerPage.getByText(question).waitFor()
  const questions = await questionsOf(buyerPage)
  await press(buyerPage, '确认支付')
  await buyerPage.getByText('订单确认成功').waitFor()
  await buyerPage.getByRole('alertdialog').waitFor({ state: 'detached' })
  expect(await questions()).toEqual([question])
  await until('the payment', async () => unpaid.status !== 6)
  expect(unpaid).toMatchObject({ pay_price: price, pay_type: 4 })
})
