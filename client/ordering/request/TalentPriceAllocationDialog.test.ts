// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { afterEach, expect, test } from 'vitest'
import { nextTick } from 'vue'
import TalentPriceAllocationDialog from './TalentPriceAllocationDialog.vue'

const targets = [50, 30, 20].map((weight, place) => ({
  uid: place + 1,
  name: `达人${place}`,
  weight,
}))
const open = async (total = 100) => {
  const dialog = mount(TalentPriceAllocationDialog, {
    props: { open: true, total, targets },
    attachTo: document.body,
  })
  await nextTick()
  return dialog
}
afterEach(() => {
  document.body.replaceChildren()
})

const fields = () => [...document.querySelectorAll('input')]
const amounts = () => fields().map(({ value }) => value)
const button = (name: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === name)
const status = () => document.querySelector('[role=status]')?.textContent?.trim()

async function enter(...values: string[]) {
  for (const [place, field] of fields().entries()) {
    field.value = values[place] ?? ''
    field.dispatchEvent(new Event('input'))
    field.dispatchEvent(new Event('change'))
  }
  await nextTick()
}

test('the shares follow the prices, or are even, and go out as they are shown', async () => {
  const dialog = await open()
  expect(amounts()).toEqual(['50', '30', '20'])
  button('平均分配')?.click()
  await nextTick()
  expect(amounts()).toEqual(['34', '33', '33'])
  await enter('40.9', '30', '30')
  expect([amounts(), status()]).toEqual([['40', '30', '30'], '金额已全部分配'])
  button('确认分配')?.click()
  expect(dialog.emitted('confirm')).toEqual([
    [[40, 30, 30].map((price, place) => ({ talent_uid: place + 1, price }))],
  ])

  await dialog.setProps({ open: false })
  await dialog.setProps({ open: true })
  expect(amounts()).toEqual(['50', '30', '20'])
})

test.each([
  [['', '130', '20'], '金额须为不小于 0 的整数'],
  [['101', '-3', '0'], '单人金额不能超过总金额 100 钻石'],
  [['50', '30', '0'], '还需分配 20 钻石'],
  [['50', '60', '20'], '已超出 30 钻石'],
])('%o is refused: %s', async (values, problem) => {
  await open()
  await enter(...values)
  expect([status(), button('确认分配')?.disabled]).toEqual([problem, true])
})

test('who joins while the dialog is open starts with nothing', async () => {
  const dialog = await open()
  await enter('60', '20', '20')
  const [first, , third] = targets
  await dialog.setProps({
    targets: [first, third, { uid: 9, name: '新来的', weight: 5 }] as typeof targets,
  })
  expect([amounts(), status()]).toEqual([['60', '20', '0'], '还需分配 20 钻石'])
})
