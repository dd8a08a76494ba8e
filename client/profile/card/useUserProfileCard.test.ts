// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { eventually } from '@/standins/eventually'
import { closeUserProfileCard, openUserProfileCard, useUserProfileCard } from './useUserProfileCard'

vi.mock('@/client/wallet/appearance/appearanceApi')

beforeEach(() => {
  setActivePinia(createPinia())
})

test.each([0, -1, Number.NaN, '7' as unknown as number])('nobody has the uid %o', (uid) => {
  openUserProfileCard({ uid })
  expect(useUserProfileCard().visible).toBe(false)
})

test('each opener hears of one close, and may open the card again', async () => {
  const first = vi.fn()
  const second = vi.fn(() => openUserProfileCard({ uid: 3 }))
  openUserProfileCard({ uid: 1, name: ' 星野 ', avatar: ' ' }, { onClose: first })
  expect(useUserProfileCard().payload).toEqual({ uid: 1, name: '星野' })
  openUserProfileCard({ uid: 2 }, { onClose: second })
  closeUserProfileCard('navigate-talent-profile')
  await eventually(() => expect(useUserProfileCard().payload).toEqual({ uid: 3 }))
  closeUserProfileCard()
  await Promise.resolve()
  expect(first.mock.calls).toEqual([['dismiss']])
  expect(second.mock.calls).toEqual([['navigate-talent-profile']])
})
