/*
 * Leads one voice line at a time from the question for the microphone to an encoded file. start
 * opens a capture and sets the clock going; stop joins its blocks into the recording, from which
 * the preview and encodeRecorded are made. The status is not stored but follows from capture,
 * recording and error message, in that order. stop, reset and the end of the scope all go through
 * closeMicrophone, which also aborts a start that still waits.
 */
import { useIntervalFn, useObjectUrl } from '@vueuse/core'
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { microphoneErrorText, openVoiceCapture, type VoiceCapture } from './capture'
import { encodeVoiceLineMp3 } from './encodeMp3'
import { barLevels } from './levels'
import { buildWavPreview, joinBlocks, maxSeconds, type Samples } from './pcm'

export function useVoiceLineRecorder() {
  /** Ends a start that still waits for the microphone. */
  const starting = shallowRef<AbortController>()
  const capture = shallowRef<VoiceCapture>()
  const recording = shallowRef<{ samples: Samples; rate: number }>()
  const elapsedSeconds = ref(0)
  const errorMessage = ref('')

  const status = computed(() => {
    if (capture.value) return 'recording'
    if (recording.value) return 'stopped'
    return errorMessage.value ? 'error' : 'idle'
  })
  const previewUrl = useObjectUrl(
    computed(
      () => recording.value && buildWavPreview(recording.value.samples, recording.value.rate),
    ),
  )

  let startedAt = 0
  const clock = useIntervalFn(
    () => {
      // Cut to the longest time so that the comparison below is met exactly, even if the tick
      // comes late, say at 60.1 seconds.
      elapsedSeconds.value = Math.min(maxSeconds, (performance.now() - startedAt) / 1000)
      if (elapsedSeconds.value === maxSeconds) stop()
    },
    200,
    { immediate: false },
  )

  async function start(): Promise<void> {
    if (starting.value || capture.value) return
    reset()
    starting.value = new AbortController()
    const { signal } = starting.value
    try {
      capture.value = await openVoiceCapture(signal)
      startedAt = performance.now()
      clock.resume()
    } catch (failure) {
      // Whoever aborted has already cleared this start, and a newer one may be waiting by now, so
      // neither its message nor its controller may be touched.
      if (signal.aborted) return
      errorMessage.value = microphoneErrorText(failure)
    }
    starting.value = undefined
  }

  function closeMicrophone(): void {
    starting.value?.abort()
    starting.value = undefined
    clock.pause()
    capture.value?.close()
    capture.value = undefined
  }

  function stop(): void {
    if (!capture.value) return
    // Taken out before closeMicrophone, which clears the capture.
    const { blocks, rate } = capture.value
    const samples = joinBlocks(blocks, rate)
    closeMicrophone()
    // The length of the kept samples replaces the clock's time: 2880000 at 48000 Hz make 60
    // seconds.
    elapsedSeconds.value = samples.length / rate
    if (samples.length) recording.value = { samples, rate }
    else errorMessage.value = '未采集到录音，请重试'
  }

  function reset(): void {
    closeMicrophone()
    recording.value = undefined
    elapsedSeconds.value = 0
    errorMessage.value = ''
  }
  onScopeDispose(closeMicrophone)

  async function encodeRecorded(): Promise<Blob> {
    if (!recording.value) throw new Error('请先完成录音')
    return encodeVoiceLineMp3(recording.value.samples, recording.value.rate)
  }

  // Without a capture there is no waveform, and each bar gets its lowest height.
  const getWaveformLevels = (count: number) => barLevels(count, capture.value?.waveform())

  return {
    status,
    isStarting: computed(() => Boolean(starting.value)),
    elapsedSeconds,
    errorMessage,
    recording,
    previewUrl,
    start,
    stop,
    reset,
    encodeRecorded,
    getWaveformLevels,
  }
}
