// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, ref, type ShallowRef } from 'vue'
import { type ClubInfo, getClubDetail } from '@/client/core/api/club'
import {
  type MainSurfaceOverride,
  provideMainSurfaceOverride,
} from '@/client/core/dialogs/mainSurfaceOverride'
import { useClubPageBackground } from './useClubPageBackground'

vi.mock('@/client/core/api/club')

function openPage() {
  const answers = new Map<number, (club: Partial<ClubInfo>) => void>()
  vi.mocked(getClubDetail).mockImplementation(
    (id) => new Promise((resolve) => answers.set(id, (club) => resolve(club as ClubInfo))),
  )
  const clubId = ref(1)
  const detail = ref<Partial<ClubInfo>>()
  let shown!: ShallowRef<MainSurfaceOverride | null>
  const page = {
    setup() {
      useClubPageBackground({ clubId, detail })
      return () => null
    },
  }
  mount({
    setup() {
      shown = provideMainSurfaceOverride()
      return () => h(page)
    },
  })
  const answer = async (id: number, club: Partial<ClubInfo>) => {
    answers.get(id)?.(club)
    await flushPromises()
  }
  return { clubId, detail, answer, picture: () => shown.value?.bgImage }
}

test('a club without a cover shows its logo, until the page knows better', async () => {
  const { detail, answer, picture } = openPage()
  expect(picture()).toBeUndefined()
  await answer(1, { cover: '', logo: 'logo.png' })
  expect(picture()).toBe('logo.png')
  detail.value = { cover: 'cover.png' }
  await flushPromises()
  expect(picture()).toBe('cover.png')
})

test('a late answer takes nothing from the club that is shown', async () => {
  const { clubId, answer, picture } = openPage()
  clubId.value = 2
  await flushPromises()
  await answer(2, { cover: 'second.png' })
  await answer(1, { cover: 'first.png' })
  expect(picture()).toBe('second.png')
})
