import { type BrowserWindow, screen } from 'electron'
import type { ScreenSharePopupPayload } from '@/shared/ipc/WindowIpc'
import { openClientPage } from './clientWindow'
import { framelessOptions } from './windowOptions'

const width = 420
const height = 264
const margin = 28

export function buildScreenSharePopupWindow(
  payload: ScreenSharePopupPayload,
  platform: NodeJS.Platform,
): BrowserWindow {
  const { workArea } = screen.getPrimaryDisplay()
  const options = framelessOptions('screenSharePopup', platform, {
    x: workArea.x + workArea.width - width - margin,
    y: workArea.y + workArea.height - height - margin,
    width,
    height,
    minWidth: 300,
    minHeight: 180,
    resizable: true,
    minimizable: true,
    maximizable: false,
    fullscreenable: false,
    skipTaskbar: false,
    alwaysOnTop: true,
  })
  const window = openClientPage(options, `/screen-share-popup?${popupQuery(payload)}`)
  window.setAlwaysOnTop(true, 'floating')
  window.once('ready-to-show', () => window.show())
  return window
}

const popupQuery = ({ subRoomId, userId, title, withCamera, local }: ScreenSharePopupPayload) =>
  new URLSearchParams({
    subRoomId,
    userId,
    title: title ?? '',
    withCamera: withCamera === true ? '1' : '',
    local: local === true ? '1' : '',
  })
