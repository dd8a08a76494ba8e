// @vitest-environment happy-dom
import { setTimeout as delay } from 'node:timers/promises'
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test } from 'vitest'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { usePreferences } from '@/client/core/preferences/preferences'
import { eventually } from '@/standins/eventually'
import RoomVoiceControlBar from './RoomVoiceControlBar.vue'

let bridge: FakeAppBridge
beforeEach(() => {
  setActivePinia(createPinia())
  bridge = installFakeAppBridge({ trtc: { startMicTest: async () => ({ success: true }) } })
})
enableAutoUnmount(afterEach)

function openBar(inVoiceRoom = true) {
  const bar = mount(RoomVoiceControlBar, { props: { inVoiceRoom }, attachTo: document.body })
  const [mode, mic, speaker] = bar.findAll('button')
  if (!mode || !mic || !speaker) throw new Error('A button is missing')
  const switches = () => {
    const { micEnabled, speakerEnabled } = usePreferences().preferences.voice
    return { mic: micEnabled, speaker: speakerEnabled }
  }
  return { bar, mode, mic, speaker, switches }
}

test('the microphone comes back with the speaker, unless the user has switched it meanwhile', async () => {
  const { mic, speaker, switches } = openBar()
  expect(switches()).toEqual({ mic: true, speaker: true })
  await speaker.trigger('click')
  expect(switches()).toEqual({ mic: false, speaker: false })
  await speaker.trigger('click')
  expect(switches()).toEqual({ mic: true, speaker: true })

  await speaker.trigger('click')
  await mic.trigger('click')
  await mic.trigger('click')
  await speaker.trigger('click')
  expect(switches()).toEqual({ mic: false, speaker: true })
})

test('the speaker opens no microphone on a seat that others have given meanwhile', async () => {
  usePreferences().patch({ voice: { inputMode: 'free' } })
  const { speaker, switches } = openBar()
  await speaker.trigger('click')
  usePreferences().hush()
  for (const _time of [1, 2, 3]) await speaker.trigger('click')
  expect(switches()).toEqual({ mic: false, speaker: true })
  // In the next room he is heard as he has it set.
  usePreferences().endHush()
  expect(switches()).toEqual({ mic: true, speaker: true })
})

test('a volume shows while the pointer is on its button or on the slider', async () => {
  const { mic } = openBar()
  const slider = () => document.querySelector('[role=slider]')
  const movePointer = (type: string) =>
    slider()?.closest('[data-side] > div')?.dispatchEvent(new PointerEvent(type))

  await mic.trigger('pointerenter')
  await eventually(() => expect(slider()).toBeTruthy())
  await mic.trigger('pointerleave')
  movePointer('pointerenter')
  await delay(150)
  expect(slider()).toBeTruthy()
  movePointer('pointerleave')
  await eventually(() => expect(slider()).toBeNull())

  await mic.trigger('click')
  await mic.trigger('pointerenter')
  await delay(150)
  expect(slider()).toBeNull()
})

test('the microphone test ends with its popover, and with the room', async () => {
  const { bar, mode } = openBar()
  const press = (name: string) =>
    eventually(() => {
      const buttons = [...document.querySelectorAll('button')]
      const button = buttons.find((one) => one.textContent?.trim() === name)
      expect(button).toBeTruthy()
      button?.click()
    })
  await mode.trigger('click')
  await press('测麦')
  await press('停止')
  await press('测麦')
  expect(bridge.trtc.stopMicTest).toHaveBeenCalledTimes(1)
  await press('自由说话')
  await eventually(() => expect(bridge.trtc.stopMicTest).toHaveBeenCalledTimes(2))
  expect(mode.text()).toBe('自由说话')

  await mode.trigger('click')
  await press('测麦')
  await bar.setProps({ inVoiceRoom: false })
  await eventually(() => expect(bridge.trtc.stopMicTest).toHaveBeenCalledTimes(3))
})
