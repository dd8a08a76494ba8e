// @vitest-environment happy-dom
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { showToast } from '@/client/core/http/toast'
import { type TalentService, updateTalentSkills } from './skillApi'
import TalentSkillEditDialog from './TalentSkillEditDialog.vue'

vi.mock('./skillApi')
vi.mock('@/client/core/http/toast')
enableAutoUnmount(afterEach)
beforeEach(() => vi.resetAllMocks())

const open = { id: 8, price: 45, price_editable: true, min_price: 30, max_price: 90, sort: 3 }
const tooFar = '价格已调整至可设范围（30~90 钻石）'

/** Enters a price and saves by the Enter key, so that the field is never left. */
async function save(service: object, price: string) {
  const dialog = mount(TalentSkillEditDialog, { props: { open: false }, attachTo: document.body })
  await dialog.setProps({ service: service as TalentService, open: true })
  await flushPromises()
  const field = document.querySelector('input') as HTMLInputElement
  field.value = price
  field.dispatchEvent(new Event('input'))
  document.querySelector('form')?.dispatchEvent(new Event('submit', { cancelable: true }))
  await flushPromises()
  return dialog
}

test.each([
  ['60', open, 60, undefined],
  [' 60 ', open, 60, undefined],
  ['91', open, 90, tooFar],
  ['0', open, 30, tooFar],
  ['60', { ...open, price_editable: false }, 45, undefined],
])('%o is saved for %o as %i', async (entered, service, price, warning) => {
  const dialog = await save(service, entered)
  const changes = { id: 8, price, is_show: 2, is_accept: 2, sort: 3 }
  expect(updateTalentSkills).toHaveBeenCalledExactlyOnceWith(changes)
  expect(vi.mocked(showToast).mock.calls).toEqual([
    ...(warning ? [[warning, 'warning']] : []),
    ['技能已更新', 'success'],
  ])
  expect(dialog.emitted('success')).toHaveLength(1)
})

test.each([
  ['', '请输入价格'],
  ['12.5', '价格需为非负整数'],
  ['-1', '价格需为非负整数'],
])('%o is no price', async (entered, complaint) => {
  await save(open, entered)
  expect(document.body.textContent).toContain(complaint)
  expect(updateTalentSkills).not.toHaveBeenCalled()
})
