interface Options {
  /** 0 to 1. */
  volume: number
  /** Empty: the system's default output. */
  deviceId: string
  /** Told at every frame, 0 to 100. */
  onLevel: (level: number) => void
  /** Told once, whether the sound ended, could not be played or was stopped. */
  onEnd: () => void
}

/** Plays a sound and measures it; returns the function that stops it. */
export function playMeasuredSound(url: string, options: Options): () => void {
  const audio = new Audio(url)
  audio.volume = options.volume
  chooseOutput(audio, options.deviceId)
  const endMeasuring = measure(audio, options)

  let playing = true
  const stop = () => {
    if (!playing) return
    playing = false
    endMeasuring()
    audio.pause()
    options.onEnd()
  }
  audio.addEventListener('ended', stop)
  audio.play().catch(stop)
  return stop
}

/** A sound that can't be measured still plays. */
function measure(audio: HTMLAudioElement, { deviceId, onLevel }: Options): () => void {
  let context: AudioContext | undefined
  let frame = 0
  const end = () => {
    cancelAnimationFrame(frame)
    context?.close().catch(() => undefined)
  }
  try {
    context = new AudioContext()
    context.resume().catch(() => undefined)
    // From here on the sound leaves through the context, not through the element.
    chooseOutput(context, deviceId)
    const analyser = new AnalyserNode(context, { fftSize: 256 })
    context.createMediaElementSource(audio).connect(analyser).connect(context.destination)

    const bins = new Uint8Array(analyser.frequencyBinCount)
    const tellLevel = () => {
      analyser.getByteFrequencyData(bins)
      onLevel(levelOf(bins))
      frame = requestAnimationFrame(tellLevel)
    }
    frame = requestAnimationFrame(tellLevel)
  } catch {
    end()
  }
  return end
}

function levelOf(bins: Uint8Array): number {
  const mean = bins.reduce((sum, bin) => sum + bin, 0) / bins.length
  return Math.min(100, Math.round((mean / 255) * 140))
}

function chooseOutput(player: object, deviceId: string): void {
  const { setSinkId } = player as Partial<HTMLMediaElement>
  if (deviceId) setSinkId?.call(player as HTMLMediaElement, deviceId).catch(() => undefined)
}
