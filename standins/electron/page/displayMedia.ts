import { drawBand } from '../../trtc-sdk/movingBand'
import { VideoTrack } from '../../trtc-sdk/renderer/VideoTrack'
import { type DisplayPicture, displayGoneChannel, displayMediaChannel } from '../road/wire'
import { ipcRenderer } from './ipcRenderer'

const devices = navigator.mediaDevices as MediaDevices | undefined

/** The desktop process decides who may capture the display, and what. */
if (devices) {
  devices.getDisplayMedia = async ({ audio } = {}) => {
    const filmed = (await ipcRenderer.invoke(displayMediaChannel)) as DisplayPicture | null
    if (!filmed) throw new DOMException('Permission denied', 'NotAllowedError')
    if (!audio || !filmed.hasSound) return new MediaStream([film(filmed)])
    const context = new AudioContext()
    const picture = film(filmed, () => context.close())
    return new MediaStream([picture, ...hum(context).getTracks()])
  }
}

/** Thirty frames a second, by a timer: a page that nobody sees draws no frames of its own. */
function film(picture: DisplayPicture, onEnd?: () => void): MediaStreamTrack {
  const { sourceId, still, width, height } = picture
  const track = new VideoTrack()
  let number = 0
  const onGone = (_event: unknown, gone: unknown) => {
    if (gone === sourceId) void track.end()
  }
  const timer = setInterval(() => {
    if (track.media.readyState === 'live') {
      drawBand(still, { width, height }, ++number)
      const frame = { data: still, width, height, timestamp: performance.now() }
      // The track may end between two frames.
      track.write(frame).catch(() => undefined)
    } else {
      clearInterval(timer)
      ipcRenderer.off(displayGoneChannel, onGone)
      onEnd?.()
    }
  }, 1000 / 30)
  ipcRenderer.on(displayGoneChannel, onGone)
  return track.media
}

/** What the system plays: a quiet tone. */
function hum(context: AudioContext): MediaStream {
  const output = context.createMediaStreamDestination()
  const volume = new GainNode(context, { gain: 0.1 })
  const tone = new OscillatorNode(context, { frequency: 220 })
  tone.connect(volume).connect(output)
  tone.start()
  return output.stream
}
