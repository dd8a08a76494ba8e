import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import type { MicState, VoiceJoinResult, VoiceRoomInfo } from '@/client/core/api/voiceRecords'
import type { FloatingMember, FloatingReturnTarget } from '@/shared/ipc/floatingPayload'

const orderRoomPrefix = 'order-room-'
const auditionRoomPrefix = 'audition-room-'

export interface VoiceRoomTarget {
  /** A club channel's id, or one of the prefixes above and the room's own id. */
  id: string
  roomId: number
  imGroupId?: string
  /** The club that a channel belongs to. */
  clubId?: number
}

/** How the room shows outside its own screen, and where the user gets back to it. */
export interface VoiceRoomHostContext {
  title?: string
  coverImageUrl?: string
  returnTarget?: FloatingReturnTarget
}

export interface VoiceRoomSession {
  /** "im-only": a text channel, joined without the realtime engine. */
  kind: 'voice' | 'im-only'
  target: VoiceRoomTarget
  roomInfo: VoiceRoomInfo
  joinResult: VoiceJoinResult
  imGroupId: string
  micState: MicState | null
  floatingMembers: FloatingMember[]
  hostContext?: VoiceRoomHostContext
}

/** The main window holds one room at a time. The session is replaced, not changed. */
const useVoiceSessionStore = defineStore('voiceSession', () => ({
  current: shallowRef<VoiceRoomSession | null>(null),
}))

export const getCurrentVoiceRoomSession = (): VoiceRoomSession | null =>
  useVoiceSessionStore().current

export function setCurrentVoiceRoomSession(session: VoiceRoomSession | null): void {
  useVoiceSessionStore().current = session
}

export function getActiveVoiceSession(): VoiceRoomSession | null {
  const session = getCurrentVoiceRoomSession()
  return session?.kind === 'voice' ? session : null
}

/** Without a session there is nothing to describe. */
export function setVoiceRoomHostContext(hostContext: VoiceRoomHostContext): void {
  const session = getCurrentVoiceRoomSession()
  if (session) setCurrentVoiceRoomSession({ ...session, hostContext: { ...hostContext } })
}

/** As `toFloatingMembers` makes them; a text channel never floats. */
export function setFloatingMembers(floatingMembers: FloatingMember[]): void {
  const session = getActiveVoiceSession()
  if (session) setCurrentVoiceRoomSession({ ...session, floatingMembers })
}

export const isOrderRoomTarget = ({ id }: VoiceRoomTarget) => id.startsWith(orderRoomPrefix)
export const isAuditionRoomTarget = ({ id }: VoiceRoomTarget) => id.startsWith(auditionRoomPrefix)

export const isOrderRoomSession = (session = getCurrentVoiceRoomSession()): boolean =>
  session?.kind === 'voice' && isOrderRoomTarget(session.target)

export const isAuditionRoomSession = (session = getCurrentVoiceRoomSession()): boolean =>
  session?.kind === 'voice' && isAuditionRoomTarget(session.target)

export const isClubVoiceSession = (session = getCurrentVoiceRoomSession()): boolean =>
  session?.kind === 'voice' &&
  !isOrderRoomTarget(session.target) &&
  !isAuditionRoomTarget(session.target)

/** The order room's own id; undefined for any other room. */
export function orderRoomIdOf(target: VoiceRoomTarget): number | undefined {
  const id = isOrderRoomTarget(target) ? Number(target.id.slice(orderRoomPrefix.length)) : 0
  return id > 0 ? id : undefined
}
