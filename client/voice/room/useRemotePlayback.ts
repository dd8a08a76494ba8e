import { defineStore } from 'pinia'
import { reactive } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { getRequestErrorMessage } from '@/client/core/http/request'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import type { CommandResult } from '@/shared/ipc/AppIpc'
import { onVoiceRoomLeave } from '../session/leaveVoiceRoom'

interface Playback {
  /** 0 to 100. */
  volume: number
  muted: boolean
}

export interface RemotePlaybackState extends Playback {
  /** By which the realtime engine knows the member. */
  userId: string
  pending: boolean
  error?: string
}

const untouched: Playback = { volume: 100, muted: false }
const refusals = { volume: '设置用户音量失败', muted: '切换用户收听状态失败' }

/** The realtime engine's name of a member; empty when the room has told none. */
export const memberTrtcUserId = ({ imUserId, imUid, userId }: RoomMemberView): string =>
  [imUserId, imUid, userId].map((id) => id?.trim()).find(Boolean) ?? ''

/** What fails on the way is a refusal too. */
async function askEngine(userId: string, { volume, muted }: Partial<Playback>) {
  const trtc = getAppBridge()?.trtc
  const refuse = (failure?: unknown): CommandResult => ({
    success: false,
    error: getRequestErrorMessage(failure, ''),
  })
  const request =
    volume === undefined
      ? trtc?.muteRemoteAudio({ userId, mute: muted === true })
      : trtc?.setRemoteAudioVolume({ userId, volume })
  return (await request?.catch(refuse)) ?? refuse()
}

/** By `userId`. As the engine does, it remembers them for a room that floats without its screen. */
const usePlaybackStore = defineStore('remotePlayback', () => ({
  states: reactive(new Map<string, RemotePlaybackState>()),
}))
const confirmed = new Map<string, Playback>()
/** A slider asks faster than the engine answers: only the newest answer of each kind counts. */
const newest = new Map<string, Promise<CommandResult>>()

/** For another room. */
function reset(): void {
  usePlaybackStore().states.clear()
  confirmed.clear()
  newest.clear()
}
onVoiceRoomLeave(reset)

/** How loud the user hears each member. Changes that the engine refuses are taken back. */
export function useRemotePlayback({ onError }: { onError: (message: string) => void }) {
  const { states } = usePlaybackStore()

  function getState(member: RoomMemberView): RemotePlaybackState {
    const userId = memberTrtcUserId(member)
    return states.get(userId) ?? { userId, ...untouched, pending: false }
  }

  async function change<Name extends keyof Playback>(
    member: RoomMemberView,
    name: Name,
    value: Playback[Name],
  ): Promise<boolean> {
    const { userId } = getState(member)
    if (!userId) {
      onError('无法识别该成员的 TRTC 用户 ID')
      return false
    }
    const show = (changes: Partial<RemotePlaybackState>) =>
      states.set(userId, { ...getState(member), error: undefined, ...changes })

    const kind = `${name} of ${userId}`
    const request = askEngine(userId, { [name]: value })
    newest.set(kind, request)
    show({ [name]: value, pending: true })

    const { success, error } = await request
    if (newest.get(kind) !== request) return success
    const before = confirmed.get(userId) ?? untouched
    if (success) {
      confirmed.set(userId, { ...before, [name]: value })
      show({ pending: false })
    } else {
      const refusal = error || refusals[name]
      show({ [name]: before[name], pending: false, error: refusal })
      onError(refusal)
    }
    return success
  }

  const setVolume = (member: RoomMemberView, volume: number): Promise<boolean> =>
    change(member, 'volume', Math.round(Math.min(100, Math.max(0, volume))))

  async function toggleMuted(member: RoomMemberView): Promise<boolean> {
    const success = await change(member, 'muted', !getState(member).muted)
    const { userId, muted, volume } = getState(member)
    // The engine plays at full volume again after a pause.
    if (success && !muted) void askEngine(userId, { volume })
    return success
  }

  return { states, getState, setVolume, toggleMuted, reset }
}
