// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import RankTitleBadge from './RankTitleBadge.vue'

test('a title whose picture is missing is said in words', async () => {
  const title = {
    rank_no: 8,
    name: '周榜守护',
    icon: 'https://pictures/lost.png',
    title_key: 'rich',
    board: 'rich',
  }
  const badge = mount(RankTitleBadge, { props: { title } })
  expect(badge.text()).toBe('')
  await badge.find('img').trigger('error')
  expect(badge.text()).toBe('周榜守护')
})
