// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { getClubOrderNotice } from '../orderingApi'
import ClubPlaceOrderDialogs from './ClubPlaceOrderDialogs.vue'

vi.mock('../orderingApi')

type Props = Partial<InstanceType<typeof ClubPlaceOrderDialogs>['$props']>

async function mountDialogs(props: Props) {
  const dialogs = mount(ClubPlaceOrderDialogs, {
    props: {
      clubId: 1,
      submitting: false,
      cancelling: false,
      addingPrice: false,
      selectedCount: 2,
      ...props,
    },
    attachTo: document.body,
  })
  await flushPromises()
  return dialogs
}
const shown = () => document.querySelector('[role$=dialog]')?.textContent ?? ''
async function press(name: string) {
  const buttons = [...document.querySelectorAll<HTMLElement>('button')]
  buttons.findLast(({ textContent }) => textContent?.trim() === name)?.click()
  await flushPromises()
}

beforeEach(() => {
  localStorage.clear()
  document.body.replaceChildren()
  vi.mocked(getClubOrderNotice).mockImplementation(async (club) => ({
    order_notice: club === 3 ? ' ' : `第 ${club} 家俱乐部的须知`,
  }))
})

test('a club says what is to be read, until the customer has read enough of it', async () => {
  const first = await mountDialogs({})
  expect(shown()).toContain('第 1 家俱乐部的须知')
  document.querySelector<HTMLElement>('[role=checkbox]')?.click()
  await press('我知道了')
  expect(shown()).toBe('')
  first.unmount()

  const again = await mountDialogs({})
  expect(shown()).toBe('')
  await again.setProps({ noticeOpen: true })
  expect(document.querySelector('[role=checkbox]')?.getAttribute('aria-checked')).toBe('true')
  document.querySelector<HTMLElement>('[role=checkbox]')?.click()
  await press('我知道了')
  again.unmount()

  const last = await mountDialogs({})
  expect(shown()).toContain('第 1 家俱乐部的须知')
  await press('我知道了')
  await last.setProps({ clubId: 2 })
  await flushPromises()
  expect(shown()).toContain('第 2 家俱乐部的须知')
})

test('a club without a notice shows none by itself', async () => {
  const dialogs = await mountDialogs({ clubId: 3 })
  expect(shown()).toBe('')
  await dialogs.setProps({ noticeOpen: true })
  await flushPromises()
  expect(shown()).toContain('暂无下单须知')
})

const targets = [1, 2].map((uid) => ({ uid, name: `${uid}`, weight: 1 }))

test.each<[Props, string, unknown[]]>([
  [{}, '确认支付', []],
  [{ selectMode: 'customer-service', allocationTotal: 9, allocationTargets: [] }, '确认选人', []],
  [
    { selectMode: 'customer-service', allocationTotal: 9, allocationTargets: targets },
    '确认选人',
    [
      [
        { talent_uid: 1, price: 5 },
        { talent_uid: 2, price: 4 },
      ],
    ],
  ],
])(
  'with %o a choice is confirmed once, and a shared price divided first',
  async (props, answer, sent) => {
    const dialogs = await mountDialogs({ showNotice: false, selectConfirmOpen: true, ...props })
    await press(answer)
    if (sent.length) {
      expect(dialogs.emitted('confirmSelectTalents')).toBeUndefined()
      await press('确认分配')
    }
    expect(dialogs.emitted('confirmSelectTalents')).toEqual([sent])
    expect(shown()).toBe('')
  },
)

test('only a price of at least 1 is added, and it stays for the next time', async () => {
  const dialogs = await mountDialogs({ showNotice: false, addPriceOpen: true })
  const field = () => document.querySelector('input') as HTMLInputElement
  const type = async (text: string) => {
    field().value = text
    field().dispatchEvent(new Event('input'))
    await flushPromises()
    await press('确认加价')
  }
  for (const refused of ['', '0.5', 'ten']) await type(refused)
  expect(dialogs.emitted('addPrice')).toBeUndefined()
  await type('15')
  await dialogs.setProps({ addPriceOpen: false })
  await dialogs.setProps({ addPriceOpen: true })
  expect([field().value, dialogs.emitted('addPrice')]).toEqual(['15', [[15]]])
})
