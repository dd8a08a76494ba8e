/*
 * Drives the recorder with a faked microphone, audio context and clock, so a test decides when the
 * user answers and how much time passes. Each question for the microphone adds an entry to
 * answers, and allow resolves one of them with a stream whose track remembers that it was stopped.
 * Samples are sent through the port that the recorder listens on. The lists are emptied before
 * each test, and isSilent reads from them whether what was opened is closed again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useVoiceLineRecorder } from './useVoiceLineRecorder'

/** The users' answers to the question for the microphone, in their order. */
let answers: { resolve(stream: unknown): void; reject(failure: unknown): void }[]
let tracks: { readyState: string }[]
let contexts: FakeContext[]
let port: { onmessage?: (message: { data: Float32Array }) => void }

class FakeContext {
  static isBroken = false
  sampleRate = 48_000
  state = 'running'
  audioWorklet = { addModule: async () => undefined }
  constructor() {
    // The context is made after the stream was allowed, so this failure comes while the microphone
    // is already open.
    if (FakeContext.isBroken) throw new Error()
    contexts.push(this)
  }
  /**
   * The source carries its context because the collector is set up from there.
   */
  createMediaStreamSource = () => ({ context: this, connect: () => undefined })
  async close() {
    this.state = 'closed'
  }
}

/**
 * Answers the question at this place in the order of asking. Advancing by 0 ms lets the promises
 * that hang on the answer settle before the test looks.
 */
function allow(question: number) {
  const track = {
    readyState: 'live',
    stop() {
      this.readyState = 'ended'
    },
  }
  tracks.push(track)
  answers[question]?.resolve({ getTracks: () => [track] })
  return vi.advanceTimersByTimeAsync(0)
}

beforeEach(() => {
  vi.useFakeTimers()
  answers = []
  tracks = []
  contexts = []
  port = {}
  FakeContext.isBroken = false
  const getUserMedia = () =>
    new Promise((resolve, reject) => {
      answers.push({ resolve, reject })
    })
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } })
  vi.stubGlobal('AudioContext', FakeContext)
  vi.stubGlobal('AnalyserNode', class {})
  vi.stubGlobal(
    'AudioWorkletNode',
    class {
      /**
       * The value on the right is the outer port, so the handler that the recorder sets on the
       * node can be called from a test.
       */
      port = port
    },
  )
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

function open() {
  const scope = effectScope()
  const recorder = scope.run(useVoiceLineRecorder) as ReturnType<typeof useVoiceLineRecorder>
  return { recorder, leave: () => scope.stop() }
}
/**
 * Also true when nothing was opened at all, so it proves something only once allow has added a
 * track.
 */
const isSilent = () =>
  tracks.every(({ readyState }) => readyState === 'ended') &&
  contexts.every(({ state }) => state === 'closed')

test('a microphone that is allowed after its dialog was closed is closed at once', async () => {
  const { recorder, leave } = open()
  recorder.start()
  recorder.reset()
  await allow(0)
  expect([isSilent(), recorder.status.value]).toEqual([true, 'idle'])
  recorder.start()
  leave()
  // The scope has ended while this question was open, so the stream comes to a start that was
  // aborted.
  await allow(1)
  expect([isSilent(), tracks.length]).toEqual([true, 2])
})

test('a late answer to an earlier start leaves the newer one alone', async () => {
  const { recorder } = open()
  recorder.start()
  recorder.reset()
  recorder.start()
  // This refusal belongs to the start that reset aborted; it may neither show its message nor end
  // the wait of the second start.
  answers[0]?.reject(new DOMException('', 'NotAllowedError'))
  await allow(1)
  expect([recorder.status.value, recorder.errorMessage.value]).toEqual(['recording', ''])
})

test('a second click while the first start waits opens nothing more', async () => {
  const { recorder } = open()
  recorder.start()
  recorder.start()
  await allow(0)
  // Now the running capture turns the click away, while the click before it met a start that still
  // waited.
  recorder.start()
  expect([answers.length, recorder.status.value]).toEqual([1, 'recording'])
})

test('a recording ends by itself after a minute', async () => {
  const { recorder } = open()
  recorder.start()
  await allow(0)
  // 61 seconds at 48000 Hz, of which 60 * 48000 = 2880000 samples are kept.
  port.onmessage?.({ data: new Float32Array(48_000 * 61) })
  await vi.advanceTimersByTimeAsync(59_000)
  expect([recorder.status.value, recorder.elapsedSeconds.value]).toEqual(['recording', 59])
  await vi.advanceTimersByTimeAsync(1000)
  expect([recorder.status.value, recorder.elapsedSeconds.value]).toEqual(['stopped', 60])
  expect([isSilent(), recorder.recording.value?.samples.length]).toEqual([true, 2_880_000])
})

test('whoever stops before anything was heard is told so, and can start again', async () => {
  const { recorder } = open()
  recorder.start()
  await allow(0)
  // No block has come through the port, so there is nothing to keep and the status becomes an
  // error instead of stopped.
  recorder.stop()
  expect([recorder.status.value, recorder.errorMessage.value]).toEqual([
    ...['error', '未采集到录音，请重试'],
  ])
  recorder.start()
  await allow(1)
  expect([recorder.status.value, recorder.errorMessage.value]).toEqual(['recording', ''])
})

test.each([
  ['NotAllowedError', '麦克风权限被拒绝，请在系统设置中允许应用访问麦克风后重试'],
  ['NotFoundError', '未检测到可用的麦克风设备'],
  ['AbortError', '录音启动失败，请重试'],
])('a microphone that fails with %s', async (name, text) => {
  const { recorder } = open()
  recorder.start()
  answers[0]?.reject(new DOMException('', name))
  await vi.advanceTimersByTimeAsync(0)
  expect([recorder.status.value, recorder.errorMessage.value]).toEqual(['error', text])
})

test('a microphone that can’t be recorded is closed again', async () => {
  FakeContext.isBroken = true
  const { recorder } = open()
  recorder.start()
  await allow(0)
  expect([recorder.status.value, isSilent()]).toEqual(['error', true])
})
