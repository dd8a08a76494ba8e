import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { getAppBridge, toPlain } from '@/client/core/bridge/appBridge'
import { showToast } from '@/client/core/http/toast'
import type {
  FloatingHostDisplay,
  FloatingHostState,
  FloatingOpenPayload,
  FloatingReturnTarget,
} from '@/shared/ipc/floatingPayload'
import {
  getActiveVoiceSession,
  getCurrentVoiceRoomSession,
  isOrderRoomSession,
  orderRoomIdOf,
  type VoiceRoomSession,
} from '../session/state'
import { toFloatingMembers } from './floatingMembers'
import { closeFloatingWindow } from './leaveRoom'

/** What the main window knows of the floating voice window. */
export const useFloatingWindowStore = defineStore('floatingWindow', () => {
  const hostState = shallowRef<FloatingHostState>({ open: false })

  function applyHostState(state: FloatingHostState): void {
    hostState.value = state
  }

  return {
    hostState,
    isFloatingWindowOpen: computed(() => hostState.value.open),
    hostDisplay: computed(() => hostState.value.display),
    returnTarget: computed(() => hostState.value.returnTarget),
    applyHostState,
  }
})

export const isFloatingHostOpen = (): boolean => useFloatingWindowStore().isFloatingWindowOpen

type MaybeSession = VoiceRoomSession | null

export function floatingDisplayOf(
  session: MaybeSession = getCurrentVoiceRoomSession(),
  fallbackTitle = '',
): FloatingHostDisplay {
  const titles = [session?.hostContext?.title, session?.roomInfo.room_name, fallbackTitle]
  return {
    coverImageUrl: session?.hostContext?.coverImageUrl?.trim() ?? '',
    title: titles.map((title) => title?.trim()).find(Boolean) ?? '',
  }
}

/** Where the user gets back to the room; none for rooms without a screen of their own. */
export function floatingReturnTargetOf(
  session: MaybeSession = getCurrentVoiceRoomSession(),
): FloatingReturnTarget | undefined {
  if (!session) return
  const orderRoomId = orderRoomIdOf(session.target)
  if (orderRoomId) {
    const orderNo = session.hostContext?.returnTarget?.orderNo
    return { kind: 'order-room-home', orderRoomId, orderNo }
  }
  const { clubId = 0 } = session.target
  return clubId > 0 ? { kind: 'club-channel', clubId } : undefined
}

export const withFloatingDefaults = (
  payload: FloatingOpenPayload,
  session: MaybeSession = getCurrentVoiceRoomSession(),
): FloatingOpenPayload => ({
  ...payload,
  display: payload.display ?? floatingDisplayOf(session, payload.title),
  returnTarget: payload.returnTarget ?? floatingReturnTargetOf(session),
})

interface FloatingOptions {
  /** What becomes of the main window then; else it stays as it is. */
  main?: 'showMain' | 'minimizeToTray'
  /** What the user is told if it can't open and nobody says why; else nothing. */
  failed?: string
  /** How a room shows that isn't a club's. */
  look?: Pick<FloatingOpenPayload, 'kind' | 'title' | 'subtitle' | 'roomName'>
}

/** Answers whether the room floats now. */
export async function openFloatingWindow(
  session: VoiceRoomSession,
  { main, failed, look }: FloatingOptions = {},
): Promise<boolean> {
  const { roomId, clubId } = session.target
  const roomName = session.roomInfo.room_name?.trim()
  const payload = withFloatingDefaults({
    kind: 'voice',
    title: roomName || '语音房',
    subtitle: '语音房托管中',
    roomId,
    roomName,
    clubId: clubId || undefined,
    members: toFloatingMembers(session.floatingMembers),
    ...look,
  })
  const bridge = getAppBridge()?.window
  const answer = await bridge?.openFloating(toPlain(payload)).catch(() => undefined)
  if (!answer?.success) {
    if (failed) showToast(answer?.error || failed, 'error')
    return false
  }
  // It may have been left while the window opened.
  if (getActiveVoiceSession()?.target.roomId !== roomId) {
    void closeFloatingWindow()
    return false
  }
  markFloatingHostOpen()
  if (main) await bridge?.[main]().catch(() => undefined)
  return true
}

/** Shows the room as floated before the desktop process says so. */
export function markFloatingHostOpen(session: MaybeSession = getCurrentVoiceRoomSession()): void {
  if (session?.kind !== 'voice') return
  useFloatingWindowStore().applyHostState({
    open: true,
    kind: isOrderRoomSession(session) ? 'orderRoom' : 'voice',
    roomId: session.target.roomId,
    clubId: session.target.clubId ?? 0,
    display: floatingDisplayOf(session),
    returnTarget: floatingReturnTargetOf(session),
  })
}
