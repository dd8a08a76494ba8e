/*
 * Produces the pictures of one camera or screen: descriptions with size, rate and a running
 * number, handed to onFrame by a timer. Each picture is put together anew from the source, the
 * encoder and the surroundings, so a change to any of them shows in the next one.
 */
import type { CaptureSourceEntry } from '@/main/trtc/sdk/contract'
import type { Picture } from '../platform/realtime/protocol'
import { fittedInto } from './captureSources'
import type { Surroundings } from './surroundings'

type Source = Pick<CaptureSourceEntry, 'sourceId' | 'sourceName' | 'width' | 'height'>
type Encoder = Pick<Picture, 'width' | 'height' | 'fps' | 'bitrate'>

/** What an instance films: a screen or a camera. */
export class Capture {
  private timer?: NodeJS.Timeout
  private frames = 0

  constructor(
    private readonly streamType: number,
    public source: Source,
    private encoder: Encoder,
    private readonly surroundings: () => Surroundings,
    private readonly onFrame: (picture: Picture) => void,
  ) {}

  get isRunning(): boolean {
    return this.timer !== undefined
  }

  get picture(): Picture {
    const { sourceId, sourceName = '' } = this.source
    const { largestPicture, highestRate } = this.surroundings()
    const size = fittedInto(this.source, this.encoder)
    return {
      userId: '',
      streamType: this.streamType,
      sourceId,
      name: sourceName,
      ...(largestPicture ? fittedInto(size, largestPicture) : size),
      fps: Math.min(this.encoder.fps, highestRate),
      bitrate: this.encoder.bitrate,
      number: this.frames,
    }
  }

  encode(encoder: Encoder): void {
    this.encoder = encoder
    // The interval keeps the rate it was started with, so a new one needs a restart.
    if (this.isRunning) this.start()
  }

  start(): void {
    // Ends a timer that still runs; otherwise two would deliver frames and only the later could be
    // stopped. The frame number goes on counting.
    this.stop()
    this.timer = setInterval(() => {
      this.frames++
      this.onFrame(this.picture)
    }, 1000 / this.picture.fps)
  }

  stop(): void {
    clearInterval(this.timer)
    // isRunning judges by this field, which clearInterval leaves as it is.
    this.timer = undefined
  }
}
