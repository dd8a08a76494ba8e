// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getTalentGames, getTalentTeammates, type Teammate } from '@/client/core/api/talent'
import { getTalentOrderList } from '@/client/core/api/talentOrder'
import { showToast } from '@/client/core/http/toast'
import Button from '@/client/core/ui/Button.vue'
import Dialog from '@/client/core/ui/Dialog.vue'
import { closeUserProfileCard, useUserProfileCard } from '@/client/profile/card/useUserProfileCard'
import { placeTalentOrder } from '../talents/talentApi'
import TalentQuickPlaceOrderDialog from './TalentQuickPlaceOrderDialog.vue'

vi.mock('@/client/core/api/talent')
vi.mock('@/client/core/api/talentOrder')
vi.mock('@/client/core/api/user')
vi.mock('@/client/core/http/toast')
vi.mock('@/client/wallet/appearance/appearanceApi')
vi.mock('../talents/talentApi')

test('the dialog stands aside for the card of a teammate, and comes back as it was', async () => {
  const mate = { talent_uid: 7, nickname: '北野' } as Teammate
  vi.mocked(getTalentTeammates).mockResolvedValue({ total: 1, list: [mate] })
  setActivePinia(createPinia())
  const services = [{ id: 61, companion: [{ id: 2 }] }]
  const dialog = mount(TalentQuickPlaceOrderDialog, {
    props: { open: true, clubId: 0, talentId: 501, gameName: '峡谷', skill: { id: 6, services } },
    attachTo: document.body,
  })
  await flushPromises()
  const find = <Kind extends Element>(selector: string) =>
    document.querySelector<Kind & HTMLElement>(selector)
  const isAside = () => dialog.getComponent(Dialog).props('hidden')
  const showCard = async () => {
    find('[aria-label="查看北野资料"]')?.click()
    await flushPromises()
  }

  find('[aria-pressed=false]')?.click()
  await showCard()
  expect(useUserProfileCard().payload).toMatchObject({ uid: 7, role: '固定队友' })
  expect(isAside()).toBe(true)
  closeUserProfileCard()
  await flushPromises()
  expect([isAside(), dialog.emitted('update:open')]).toEqual([false, undefined])
  expect(find('li [aria-pressed=true]')?.textContent).toContain('北野')

  await showCard()
  closeUserProfileCard('navigate-talent-profile')
  await flushPromises()
  expect(dialog.emitted('update:open')).toEqual([[false]])
})

test('whoever has left the page hears of the order all the same', async () => {
  vi.mocked(getTalentGames).mockResolvedValue([])
  vi.mocked(getTalentOrderList).mockResolvedValue({ total: 0, list: [] })
  vi.mocked(placeTalentOrder).mockResolvedValue({ order_no: 'LM1' })
  setActivePinia(createPinia())
  const dialog = mount(TalentQuickPlaceOrderDialog, {
    props: { open: true, clubId: 0, talentId: 501, gameName: '峡谷', skill: { id: 6 } },
  })
  await flushPromises()
  dialog.findAllComponents(Button).at(-1)?.element.click()
  dialog.unmount()
  await flushPromises()
  expect(showToast).toHaveBeenCalledExactlyOnceWith('下单成功：LM1', 'success')
})
