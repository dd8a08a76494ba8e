import { existsSync } from 'node:fs'
import { createPinia, setActivePinia } from 'pinia'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { messageSoundIds, roomJoinSoundIds } from '@/shared/settings/soundIds'
import { usePreferences } from '../preferences/preferences'
import { resolveSoundUrl, speakerTestSoundId } from './soundFiles'
import { useSounds } from './useSounds'

class FakeAudio {
  static readonly made: FakeAudio[] = []
  volume = 1
  play = vi.fn(() => Promise.reject(new Error('refused')))
  pause = vi.fn()
  constructor(readonly url: string) {
    FakeAudio.made.push(this)
  }
}

const played = () => FakeAudio.made.map(({ url }) => /([\w-]+)\.mp3/.exec(url)?.[1])
setActivePinia(createPinia())
const { patch } = usePreferences()
const { playMessageSound, playOrderSound, previewSound } = useSounds()

beforeAll(() => {
  vi.useFakeTimers()
  vi.stubGlobal('Audio', FakeAudio)
})
beforeEach(() => {
  FakeAudio.made.length = 0
  vi.advanceTimersByTime(1000)
})

test.each([...roomJoinSoundIds, ...messageSoundIds, speakerTestSoundId])('%s is shipped', (id) => {
  expect(existsSync(`.${resolveSoundUrl(id)}`)).toBe(true)
})

test('a kind sounds once in 400 ms, and the new sound cuts the old one off', () => {
  playMessageSound()
  playMessageSound()
  playOrderSound()
  expect(played()).toEqual(['message-2', 'message-5'])
  expect(FakeAudio.made[0]?.pause).toHaveBeenCalled()
  vi.advanceTimersByTime(400)
  playMessageSound()
  expect(played()).toHaveLength(3)
})

test('a kind that is switched off is silent, but can be listened to at the chosen volume', () => {
  patch({ notification: { messageSoundEnabled: false, volume: 25 } })
  playMessageSound()
  expect(played()).toEqual([])
  previewSound('message-9')
  previewSound('message-9')
  expect(played()).toEqual(['message-9', 'message-9'])
  expect(FakeAudio.made[0]?.volume).toBe(0.25)

  patch({ notification: { messageSoundEnabled: true } })
  playMessageSound()
  expect(played()).toHaveLength(3)
})
