// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import Select from '@/client/core/ui/Select.vue'
import ClubTalentFilterBar from './ClubTalentFilterBar.vue'
import type { TalentFilters } from './talentFilterQuery'

vi.mock('@/client/core/api/games', () => ({ getGameCategories: async () => [] }))
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function open(modelValue: TalentFilters = {}) {
  const sent: TalentFilters[] = []
  const bar = mount(ClubTalentFilterBar, {
    props: {
      clubId: 1,
      modelValue,
      'onUpdate:filters': (filters: TalentFilters) => {
        sent.push(filters)
        void bar.setProps({ modelValue: filters })
      },
    },
  })
  const search = bar.get<HTMLInputElement>('input')
  const chooseGender = () => bar.getComponent(Select).vm.$emit('update:modelValue', 1)
  return { sent, search, bar, chooseGender }
}

test('typed words are sent once, after a pause, and without outer blanks', async () => {
  const { sent, search } = open({ status: 0 })
  for (const text of ['晚', '晚风', '晚风 ']) {
    await search.setValue(text)
    await vi.advanceTimersByTimeAsync(319)
  }
  expect(sent).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(sent).toEqual([{ status: 0, keywords: '晚风' }])
  expect(search.element.value).toBe('晚风')
})

test('a choice takes along what was typed just before', async () => {
  const { sent, search, chooseGender } = open()
  await search.setValue('晚风')
  chooseGender()
  await vi.advanceTimersByTimeAsync(1000)
  expect(sent).toEqual([{ gender: 1, keywords: '晚风' }])
})

test('nothing typed is sent after a reset, nor from a bar that is gone', async () => {
  const { sent, search, bar } = open({ gender: 2, keywords: '晚' })
  await search.setValue('晚风')
  await bar.get('button:not([role])').trigger('click')
  await vi.advanceTimersByTimeAsync(1000)
  expect([sent, search.element.value]).toEqual([[{}], ''])

  await search.setValue('晚')
  bar.unmount()
  await vi.advanceTimersByTimeAsync(1000)
  expect(sent).toHaveLength(1)
})
