import { applyForMic } from '@/client/core/api/voice'
import { isHostMicMode, type MicSeatEntry, type MicState } from '@/client/core/api/voiceRecords'
import { isSameImUser, isSameNumericUid } from '@/client/core/im/ids'
import { usePreferences } from '@/client/core/preferences/preferences'
import { useUserStore } from '@/client/core/stores/user'
import { sessionHooks } from './hooks'
import { clearSelfMicOffRoom, markSelfMicOffRoom } from './selfIntent'
import {
  getActiveVoiceSession,
  getCurrentVoiceRoomSession,
  isClubVoiceSession,
  setCurrentVoiceRoomSession,
  type VoiceRoomSession,
} from './state'
import { tellSeatAudio } from './tellSeatAudio'
import { tellWhyLeft } from './tellWhyLeft'

/** For so long the server may be behind the user's own changes. */
const lag = 3000

/** The user has stood up; until then the server may go on listing them. */
let standingUntil = 0

/** The server has stopped listing the user, who keeps the seat until it has said so for a while. */
let doubt: { over: boolean; timer: ReturnType<typeof setTimeout> } | undefined

let refreshByScreen: (() => void) | null = null

/** For so long the user expects the seat that he has asked for. */
const expectation = 60_000
const never = Number.NEGATIVE_INFINITY
let askedAt = never

type OwnIds = Pick<VoiceRoomSession, 'joinResult' | 'roomInfo'> | null

/** Also for a room that has just been left: the user has ids of their own in each. */
export function isSelfMicEntry(
  { uid, im_user_id }: Pick<MicSeatEntry, 'uid' | 'im_user_id'>,
  session: OwnIds = getCurrentVoiceRoomSession(),
): boolean {
  if (isSameNumericUid(uid, useUserStore().profile?.uid)) return true
  const ownIds = [session?.joinResult.user_id, session?.roomInfo.user_id]
  return ownIds.some((own) => isSameImUser(im_user_id, own) || isSameImUser(uid, own))
}

/** The server's own word counts only while anybody sits at all. */
export function isSelfOnMic(
  state: MicState | null | undefined,
  session = getCurrentVoiceRoomSession(),
): boolean {
  if (!state?.on_mic.length) return false
  return (
    Number(state.self_on_mic) === 1 || state.on_mic.some((entry) => isSelfMicEntry(entry, session))
  )
}

/** Whoever was put on his seat and hasn't opened his microphone only listens. */
export const isSpeaker = (): boolean =>
  isSelfOnMic(getActiveVoiceSession()?.micState) && !usePreferences().isHushed

/** The user asks for a seat himself, and is heard there as he has it set. */
export function askForSeat(roomId: number): Promise<MicState> {
  clearOptimisticMicState()
  usePreferences().endHush()
  askedAt = performance.now()
  return applyForMic({ room_id: roomId }, { silent: true })
}

/**
 * Puts what the server says of the seats into the session, and answers what holds: around the
 * user's own changes the server lags behind.
 */
export function applyMicState(state: MicState): MicState {
  const session = getActiveVoiceSession()
  if (!session) return state
  const applied = store(session, reconcileMicState(state, session.micState))
  const isSeated = isSelfOnMic(applied)
  if (!isClubVoiceSession(session) || isSeated === isSelfOnMic(session.micState)) return applied
  if (isSeated) {
    if (!isSeatExpected()) sitSilently(session)
    askedAt = never
  } else tellWhyLeft('您已不在麦上，其他人听不到您说话')
  return applied
}

function isSeatExpected(): boolean {
  if (performance.now() - askedAt >= expectation) return false
  if (!isHostMicMode(getActiveVoiceSession()?.roomInfo.voice_mode)) return true
  // The host decides later, and the user may look elsewhere by then.
  return refreshByScreen !== null && document.hasFocus()
}

/** Nobody is put on air by somebody else's click. */
function sitSilently({ target, imGroupId }: VoiceRoomSession): void {
  usePreferences().hush()
  void tellSeatAudio(imGroupId)
  // A page that is loaded again would seat him as a speaker.
  markSelfMicOffRoom(target.roomId)
  const { micEnabled } = usePreferences().preferences.voice
  tellWhyLeft(`管理员已让您上麦，${micEnabled ? '按键' : '打开麦克风'}即可发言`, 'info')
}

function reconcileMicState(state: MicState, known: MicState | null): MicState {
  if (performance.now() < standingUntil) return withoutSelf(state)
  const isSeated = isSelfOnMic(state)
  if (isSeated || doubt?.over || !known || !isSelfOnMic(known)) {
    endDoubt()
    return isSeated ? { ...state, self_on_mic: 1 } : state
  }
  doubt ??= { over: false, timer: setTimeout(decideDoubt, lag) }
  const own = known.on_mic.filter((entry) => isSelfMicEntry(entry))
  return { ...state, on_mic: [...state.on_mic, ...own], self_on_mic: 1 }
}

/** The server's next word holds; it is asked for until it comes: the microphone is still open. */
function decideDoubt(): void {
  doubt = { over: true, timer: setTimeout(decideDoubt, lag) }
  refreshSeats()
}

/** Whoever follows the room, on its screen or floating, reads its seats anew. */
export function refreshSeats(): void {
  if (!getCurrentVoiceRoomSession()) return
  if (refreshByScreen) {
    refreshByScreen()
    return
  }
  sessionHooks.voiceRoomKeeper.refresh()
  sessionHooks.orderRoomKeeper.refresh()
}

function endDoubt(): void {
  clearTimeout(doubt?.timer)
  doubt = undefined
}

export const withoutSelf = (state: MicState, session?: OwnIds): MicState => ({
  ...state,
  on_mic: state.on_mic.filter((entry) => !isSelfMicEntry(entry, session)),
  self_on_mic: 0,
})

function store(session: VoiceRoomSession, micState: MicState): MicState {
  const { mode = session.roomInfo.voice_mode, max_mic } = micState
  const roomInfo = {
    ...session.roomInfo,
    voice_mode: mode,
    max_mic: max_mic === undefined ? session.roomInfo.max_mic : String(max_mic),
  }
  setCurrentVoiceRoomSession({ ...session, micState, roomInfo })
  return micState
}

/** The user has just stood up, whatever the server goes on saying. None without a voice room. */
export function applyOptimisticSelfOffMic(state?: MicState): MicState | undefined {
  endDoubt()
  // Somebody may seat him again meanwhile.
  doubt = { over: true, timer: setTimeout(decideDoubt, lag) }
  standingUntil = performance.now() + lag
  const session = getActiveVoiceSession()
  return session
    ? store(session, withoutSelf(state ?? session.micState ?? { on_mic: [] }))
    : undefined
}

/** In another room the server's word counts from the start. */
export function forgetSeatChanges(): void {
  standingUntil = 0
  endDoubt()
}

/** The server's word about the user's seat counts again. */
export function clearOptimisticMicState(): void {
  askedAt = never
  forgetSeatChanges()
  clearSelfMicOffRoom()
}

/** How the room's screen reads the seats anew when those in the session have become doubtful. */
export function setMicGraceRefreshHandler(refresh: (() => void) | null): void {
  refreshByScreen = refresh
}
