/*
 * Opens the microphone and gathers its sound as blocks of samples until it is closed. The stream
 * feeds two branches: an analyser, which gives the waveform of the moment, and a collector, which
 * adds copies to the blocks array that the capture shares with its owner. The collector is an
 * audio worklet, or a script processor if the worklet can't be set up. The owner has to call
 * close; a failure after the microphone was opened closes it before the error goes on.
 */
import type { Samples } from './pcm'

export interface VoiceCapture {
  rate: number
  /** All that was heard since the start. */
  blocks: Samples[]
  /** How the sound swings at this moment, around 128. */
  waveform(): Uint8Array<ArrayBuffer>
  close(): void
}

const collectorName = 'voice-line-pcm-collector'
/**
 * The samples are copied because the browser may reuse the channel's memory for the next call.
 * Returning true keeps the processor running.
 */
const collectorScript = `registerProcessor('${collectorName}', class extends AudioWorkletProcessor {
  process([[channel]]) {
    if (channel) this.port.postMessage(channel.slice())
    return true
  }
})`

/** Opens the microphone. Who aborts meanwhile finds it closed again. */
export async function openVoiceCapture(signal: AbortSignal): Promise<VoiceCapture> {
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: { channelCount: 1, echoCancellation: true, noiseSuppression: true },
  })
  let context: AudioContext | undefined
  const close = () => {
    for (const track of stream.getTracks()) track.stop()
    context?.close().catch(() => undefined)
  }
  try {
    // An abort can't take back the browser's question, so it is looked at once the user has
    // answered; the throw leads to the catch, which stops the tracks.
    signal.throwIfAborted()
    context = new AudioContext()
    const source = context.createMediaStreamSource(stream)
    const analyser = new AnalyserNode(context, { fftSize: 1024 })
    source.connect(analyser)
    const blocks: Samples[] = []
    await collect(source, (block) => blocks.push(block))
    // Setting up the collector waits as well, so an abort may have come since the first check.
    signal.throwIfAborted()
    // One array is filled anew at each call, so a waveform holds only until the next one is asked
    // for.
    const bytes = new Uint8Array(analyser.fftSize)
    const waveform = () => {
      analyser.getByteTimeDomainData(bytes)
      return bytes
    }
    return { rate: context.sampleRate, blocks, waveform, close }
  } catch (failure) {
    close()
    throw failure
  }
}

async function collect(source: AudioNode, onBlock: (block: Samples) => void): Promise<void> {
  const context = source.context as AudioContext
  try {
    await addCollector(context)
    const node = new AudioWorkletNode(context, collectorName, { numberOfOutputs: 0 })
    node.port.onmessage = ({ data }) => onBlock(data)
    source.connect(node)
  } catch {
    // The older way, which is only fed while it leads to the (silent) output.
    const node = context.createScriptProcessor(4096, 1, 1)
    node.onaudioprocess = ({ inputBuffer }) => onBlock(inputBuffer.getChannelData(0).slice())
    source.connect(node).connect(context.destination)
  }
}

async function addCollector({ audioWorklet }: AudioContext): Promise<void> {
  const address = URL.createObjectURL(new Blob([collectorScript], { type: 'text/javascript' }))
  await audioWorklet.addModule(address).finally(() => URL.revokeObjectURL(address))
}

const refused = '麦克风权限被拒绝，请在系统设置中允许应用访问麦克风后重试'
const missing = '未检测到可用的麦克风设备'
const taken = '麦克风被其他应用占用，请关闭占用程序后重试'
/** By the names that browsers have given to the failures over time. */
const failureTexts: Record<string, string | undefined> = {
  NotAllowedError: refused,
  SecurityError: refused,
  NotFoundError: missing,
  DevicesNotFoundError: missing,
  NotReadableError: taken,
  TrackStartError: taken,
}

export const microphoneErrorText = (failure: unknown): string =>
  (failure instanceof DOMException && failureTexts[failure.name]) || '录音启动失败，请重试'
