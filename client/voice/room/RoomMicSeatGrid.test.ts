// @vitest-environment happy-dom
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test } from 'vitest'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import type { MicSeatView } from './micSeatView'
import RoomMicSeatGrid from './RoomMicSeatGrid.vue'

enableAutoUnmount(afterEach)

const seat = (index: number, name?: string): MicSeatView => ({
  index,
  member: name ? ({ id: name, name } as RoomMemberView) : undefined,
  speaking: false,
  micMuted: false,
  speakerMuted: false,
  localPlaybackMuted: false,
  localPlaybackVolume: 100,
})

test('only an empty stage offers the way onto it', async () => {
  const stage = mount(RoomMicSeatGrid, { props: { seats: [seat(0)], joinable: true } })
  const names = () => stage.findAll('button').map((button) => button.text())
  expect(names()).toEqual(['点击上麦'])
  await stage.get('button').trigger('click')
  expect(stage.emitted('join')).toHaveLength(1)
  await stage.setProps({ seats: [seat(0), seat(1, '北野'), seat(2, '小满')] })
  expect(names()).toEqual(['北野', '小满'])
})

test('the menu is about the seat that was asked, as it is now', async () => {
  const stage = mount(RoomMicSeatGrid, {
    props: { seats: [seat(0, '北野'), seat(1, '小满')] },
    slots: {
      'member-menu': ({ member, seat }) => `${member.name} ${seat.localPlaybackVolume}`,
    },
    attachTo: document.body,
  })
  const menu = () => document.querySelector('[role=menu]')?.textContent
  await stage.findAll('button')[1]?.trigger('contextmenu')
  await flushPromises()
  expect(menu()).toBe('小满 100')
  await stage.setProps({ seats: [{ ...seat(0, '小满'), localPlaybackVolume: 40 }] })
  expect(menu()).toBe('小满 40')
})
