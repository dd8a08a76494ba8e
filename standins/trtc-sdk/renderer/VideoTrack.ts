export interface RendererFrame {
  /** I420; holds until the draw has ended, and may be shared with another process. */
  data: Uint8Array
  width: number
  height: number
  timestamp: number
  /** Degrees; the pictures of this stand-in are never turned. */
  rotation: number
  isNeedRotate: boolean
}

type Frame = Pick<RendererFrame, 'data' | 'width' | 'height' | 'timestamp'>

/** Chromium's own, which the standard library doesn't know. */
declare class MediaStreamTrackGenerator extends MediaStreamTrack {
  constructor(init: { kind: 'video' })
  readonly writable: WritableStream<VideoFrame>
}

export const toVideoFrame = ({ data, width, height, timestamp }: Frame) =>
  new VideoFrame(data, {
    format: 'I420',
    codedWidth: width,
    codedHeight: height,
    timestamp: timestamp * 1000,
  })

/** Plays the frames that are written to it. */
export class VideoTrack {
  readonly media = new MediaStreamTrackGenerator({ kind: 'video' })
  private readonly writer = this.media.writable.getWriter()

  write(frame: Frame): Promise<void> {
    return this.writer.write(toVideoFrame(frame))
  }

  /** As if its source had gone. */
  end(): Promise<void> {
    return this.writer.close()
  }
}
