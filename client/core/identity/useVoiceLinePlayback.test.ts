import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { useVoiceLinePlayback } from './useVoiceLinePlayback'

class FakeAudio {
  static made: FakeAudio[] = []
  onended?: () => void
  onerror?: () => void
  pause = vi.fn()
  starts: ReturnType<typeof deferred>[] = []
  constructor(readonly url: string) {
    FakeAudio.made.push(this)
  }
  play() {
    const start = deferred()
    this.starts.push(start)
    return start.promise
  }
}

function deferred() {
  let resolve = () => {}
  let reject = () => {}
  const promise = new Promise<void>((yes, no) => {
    resolve = yes
    reject = no
  })
  return { promise, resolve, reject }
}

let playback: ReturnType<typeof useVoiceLinePlayback>
const settled = () => new Promise((resolve) => setTimeout(resolve))

beforeEach(() => {
  setActivePinia(createPinia())
  playback = useVoiceLinePlayback()
  FakeAudio.made = []
  vi.stubGlobal('Audio', FakeAudio)
})

async function play(url: string) {
  playback.toggle(url)
  const audio = FakeAudio.made.at(-1) as FakeAudio
  audio.starts.at(-1)?.resolve()
  await settled()
  return audio
}

test('pressing again pauses, and again resumes the same line', async () => {
  const audio = await play('a')
  expect(playback.isPlaying('a')).toBe(true)
  playback.toggle('a')
  expect(audio.pause).toHaveBeenCalledOnce()
  expect(playback.isPlaying('a')).toBe(false)
  await play('a')
  expect(FakeAudio.made).toHaveLength(1)
  expect(playback.isPlaying('a')).toBe(true)
  audio.onended?.()
  expect(playback.isPlaying('a')).toBe(false)
})

test('a replaced line can change nothing any more', async () => {
  playback.toggle('a')
  const [first] = FakeAudio.made
  await play('b')
  expect(first?.pause).toHaveBeenCalled()
  first?.starts[0]?.reject()
  first?.onerror?.()
  first?.onended?.()
  await settled()
  expect(playback.isPlaying('b')).toBe(true)
  expect(playback.failedKey).toBe('')
})

test('a line that cannot start is named, and the next one starts afresh', async () => {
  playback.toggle('a')
  FakeAudio.made[0]?.starts[0]?.reject()
  await settled()
  expect(playback.failedKey).toBe('a')
  await play('b')
  expect(playback.failedKey).toBe('')
})
