import type { Page } from 'playwright-core'
import { TrtcRole, TrtcScene } from '@/shared/ipc/TrtcIpc'
import { issueUserSig, messagingAppId } from '@/standins/platform/credentials'
import { until } from './client'

/** The element that a shared screen is shown in, above everything else. */
export const screenPlace = 'shown-screen'

/** Enters a realtime room without the voice room around it, and answers who the user is there. */
export async function enterMediaRoom(page: Page, uid: number): Promise<string> {
  const { user_id: userId, user_sig: userSig } = issueUserSig(`t_${uid}`)
  const room = {
    sdkAppId: messagingAppId,
    userId,
    userSig,
    roomId: 1,
    scene: TrtcScene.VOICE_CHAT_ROOM,
    role: TrtcRole.ANCHOR,
  }
  await until('the room', () =>
    page.evaluate(async (entry) => (await window.AppBridge?.trtc.enterRoom(entry))?.ok, room),
  )
  return userId
}

/** Shares the first screen in full HD, 60 frames a second. */
export async function shareScreen(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const { sources = [] } = (await window.AppBridge?.trtc.getScreenCaptureSources()) ?? {}
    const sourceId = sources[0]?.id ?? ''
    await window.AppBridge?.trtc.startScreenShare({ sourceId, resolution: '1080p', fps: 60 })
  })
  await until('the share', () =>
    page.evaluate(
      async () => (await window.AppBridge?.trtc.getScreenShareState())?.phase === 'sharing',
    ),
  )
}

/** Resolves with the engine's answer, which comes with the first frame. */
export const showScreen = (page: Page, userId: string, local: boolean) =>
  page.evaluate(
    async (view) => {
      const place = document.body.appendChild(document.createElement('div'))
      place.id = view.elementId
      place.style.cssText = 'position: fixed; inset: 60px auto auto 60px; z-index: 1000'
      Object.assign(place.style, { width: '960px', height: '540px' })
      return window.AppBridge?.trtc.attachScreenShareView(view)
    },
    { elementId: screenPlace, userId, local },
  )

/** The number that a shown frame carries: 16 squares, black for 0 and white for 1. */
export const frameNumber = (page: Page) =>
  page.evaluate((place) => {
    const video = document.querySelector<HTMLVideoElement>(`#${place} video`)
    const canvas = new OffscreenCanvas(1920, 1080).getContext('2d')
    if (video) canvas?.drawImage(video, 0, 0)
    let number = 0
    for (let bit = 0; bit < 16; bit++) {
      const [brightness = 0] = canvas?.getImageData(360 + bit * 80, 850, 1, 1).data ?? []
      if (brightness > 128) number += 2 ** bit
    }
    return number
  }, screenPlace)
