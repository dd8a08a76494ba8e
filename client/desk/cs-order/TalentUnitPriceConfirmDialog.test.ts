// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import TalentUnitPriceConfirmDialog from './TalentUnitPriceConfirmDialog.vue'

test('prices are made whole, add up with what the customer adds, and go out as shown', async () => {
  const targets = [30, 40].map((unitPrice, place) => ({ uid: place + 1, name: '', unitPrice }))
  const dialog = mount(TalentUnitPriceConfirmDialog, {
    props: { open: true, targets, quantity: 2.5, addPrice: 5 },
    attachTo: document.body,
  })
  await nextTick()
  const field = document.querySelector('input') as HTMLInputElement
  const submit = [...document.querySelectorAll('button')].find(({ textContent }) =>
    textContent?.includes('确认下单'),
  )
  async function enter(value: string) {
    field.value = value
    field.dispatchEvent(new Event('input'))
    field.dispatchEvent(new Event('change'))
    await nextTick()
  }
  expect(document.body.textContent).toMatch(/加价 5 钻石\/人.*总价 *160/s)
  await enter('')
  expect(document.querySelector('[role=status]')?.textContent).toBe('单价须为不小于 0 的整数')
  expect(submit?.disabled).toBe(true)
  await enter('12.5')
  expect(field.value).toBe('12')
  submit?.click()
  const prices = [
    { talent_uid: 1, unit_price: 12 },
    { talent_uid: 2, unit_price: 40 },
  ]
  expect(dialog.emitted('confirm')).toEqual([[prices]])
})
