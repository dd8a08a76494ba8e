/*
 * Answers a page that wants to capture the display, from the moment this module is loaded. The
 * session's handler chooses the source, and the page gets a still picture of it to film, or null
 * for a refusal.
 */
import type * as Electron from 'electron'
import { fittedInto } from '../trtc-sdk/captureSources'
import { drawWithName } from '../trtc-sdk/testPicture'
import { captureSources } from './captureSources'
import { ipcMain } from './ipcMain'
import { type DisplayPicture, displayGoneChannel, displayMediaChannel } from './road/wire'
import { session } from './session'
import { system } from './system'

const fullSize = { width: 1280, height: 720 }

ipcMain.handle(displayMediaChannel, async (event): Promise<DisplayPicture | null> => {
  const { senderFrame, sender } = event as Electron.IpcMainInvokeEvent
  const streams = await session.defaultSession.chooseDisplayMedia(senderFrame)
  // A device that isn't there fails the whole request.
  if (process.platform === 'darwin' && streams?.audio === 'loopback') return null
  const chosen = streams?.video as Electron.DesktopCapturerSource | undefined
  // The choice is looked up again among the present sources, so a refusal and a window that has
  // closed meanwhile both end in null.
  const source = captureSources().find(({ id }) => id === chosen?.id)
  if (!source) return null
  const { id: sourceId, name, window } = source
  // The page ends its track on this message. It may itself be gone before the filmed window
  // closes.
  window?.once('closed', () => {
    if (!sender.isDestroyed()) sender.send(displayGoneChannel, sourceId)
  })
  const size = fittedInto(source, fullSize)
  const still = await drawWithName({ sourceId, name, ...size })
  return { sourceId, ...size, still, hasSound: system.hasSound && Boolean(streams?.audio) }
})
