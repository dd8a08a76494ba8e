// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { createDefaultAccountMemory } from '@/shared/settings/accountMemorySchema'
import { eventually } from '@/standins/eventually'
import RoomTwemojiGrid from './RoomTwemojiGrid.vue'
import { twemojiIndex } from './twemoji'

// The list holds 24 ids, but the grid shows 8 of them as recent.
test('what is picked comes first among the recent emoji, once, and the oldest goes', async () => {
  const [first = '', second = '', ...others] = twemojiIndex.slice(0, 24).map(({ id }) => id)
  // The second isn't known any more: it's not shown, but it keeps its place.
  const recentEmojiIds = [first, 'gone', ...others]
  const bridge = installFakeAppBridge({
    accountMemory: { get: async () => ({ ...createDefaultAccountMemory(), recentEmojiIds }) },
  })
  const grid = mount(RoomTwemojiGrid)
  const recent = () => grid.findAll('h3 + div')[0]?.findAll('button') ?? []
  await eventually(() => expect(recent()).toHaveLength(8))

  // The unknown id gets no button, so the second button is the third id of the list.
  await recent()[1]?.trigger('click')
  const [shown = ''] = others
  // The picked id moves to the front and the others keep their order, "gone" included: still 24.
  const moved = [shown, first, 'gone', ...others.slice(1)]
  expect(bridge.accountMemory.patch).toHaveBeenLastCalledWith({ recentEmojiIds: moved })
  expect(grid.emitted('pick')).toEqual([[`[${shown}]`]])

  // The second button of the next section is an emoji that isn't among the recent ones.
  await grid.findAll('h3 + div')[1]?.findAll('button')[1]?.trigger('click')
  // A new id pushes the others back, and the last of the 24 drops out.
  const pushed = [second, ...moved.slice(0, 23)]
  expect(bridge.accountMemory.patch).toHaveBeenLastCalledWith({ recentEmojiIds: pushed })
})
