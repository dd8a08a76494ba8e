import { watch } from 'vue'
import { readPositiveInteger } from '@/client/core/api/readers'
import { appRouter } from '@/client/core/router/appRouter'
import { storedText } from '@/client/core/storage/storedText'
import { leaveUnheldRoom } from './quitRoom'
import { getActiveVoiceSession } from './state'
import { tellWhyLeft } from './tellWhyLeft'

/** It outlives the page, as the user's place in the room does. */
const heldRoom = storedText('lumora:voice-room:held', () => sessionStorage)

/** Leaves the room of a page that died or was loaded again, and tells the user, who hears nobody. */
export async function leaveRoomOfLastPage(): Promise<void> {
  const roomId = readPositiveInteger(heldRoom.read())
  watch(getActiveVoiceSession, (session) =>
    heldRoom.write(session && String(session.target.roomId)),
  )
  if (!roomId) return
  const { name, params } = appRouter.resolve(location.hash.slice(1) || '/')
  // The page of an order enters its room again by itself.
  if (name === 'order-room-home' && readPositiveInteger(params.orderRoomId) === roomId) return
  await leaveUnheldRoom(roomId)
  heldRoom.write(null)
  tellWhyLeft('页面已重新加载，语音房和屏幕分享已断开')
}
