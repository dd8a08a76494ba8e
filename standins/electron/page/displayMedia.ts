import { displayMediaChannel } from '../road/wire'
import { ipcRenderer } from './ipcRenderer'

const devices = navigator.mediaDevices as MediaDevices | undefined
const capture = devices?.getDisplayMedia.bind(devices)

/**
 * The desktop process decides who may capture the display. What the capture then shows is chosen in
 * Chromium's own dialog; without a display it's a test picture.
 */
if (devices && capture) {
  devices.getDisplayMedia = async (options) => {
    if (await ipcRenderer.invoke(displayMediaChannel)) return capture(options)
    throw new DOMException('Permission denied', 'NotAllowedError')
  }
}
