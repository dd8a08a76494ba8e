import { isHostMicMode, type MicState } from '@/client/core/api/voiceRecords'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { imUserIdOf } from '@/client/core/im/ids'
import { usePreferences } from '@/client/core/preferences/preferences'
import { switchTrtcRole } from '@/client/core/trtc/client'
import { TrtcRole } from '@/shared/trtc/rooms'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { logger } from './log'
import { isSelfOnMic } from './micState'
import { getCurrentVoiceRoomSession, isAuditionRoomSession, isOrderRoomSession } from './state'

/** What the engine has confirmed. */
let currentRole: TrtcRole | undefined

/** Overlapping ones could leave the microphone open after the seat is gone. */
const inTurn = createSerialQueue()

/** Every stay in a room begins so. */
export function startAsAudience(): void {
  currentRole = TrtcRole.AUDIENCE
}

/**
 * Brings the engine in line with the seats: the user's role, whose sound is played, and whether the
 * microphone may be heard. Fails when the engine does.
 */
export const syncRoomAudio = (
  state: MicState | null,
  /** In place of the mode that the state or the room names. */
  mode?: string,
  { disableHostModeGate = false }: { disableHostModeGate?: boolean } = {},
): Promise<void> =>
  inTurn(async () => {
    const isSeated = isSelfOnMic(state)
    const isSpeaker = isSeated && (await becomeSpeaker())

    const isOpen = disableHostModeGate || isOrderRoomSession() || isAuditionRoomSession()
    const roomMode = mode ?? state?.mode ?? getCurrentVoiceRoomSession()?.roomInfo.voice_mode
    const trtc = getAppBridge()?.trtc
    await trtc?.syncRemoteAudio({
      onMicUserIds: (state?.on_mic ?? []).map(imUserIdOf).filter(Boolean),
      hostModeGate: !isOpen && isHostMicMode(roomMode),
    })
    await trtc?.applyVoicePreferences({
      skipDevices: true,
      skipRoleSwitch: true,
      publishingAllowed: isSpeaker,
      voiceSnapshot: usePreferences().preferences.voice,
    })
    // Last, for it may take seconds, and whoever has stood up is heard no longer.
    if (!isSeated) await switchTrtcRoleOnce(TrtcRole.AUDIENCE)
  })

/** Once more when it fails: the engine may have been about to agree when it was given up. */
const becomeSpeaker = async (): Promise<boolean> =>
  (await switchTrtcRoleOnce(TrtcRole.ANCHOR)) || switchTrtcRoleOnce(TrtcRole.ANCHOR)

/** Answers whether the user has the role. */
async function switchTrtcRoleOnce(role: TrtcRole): Promise<boolean> {
  if (role === currentRole) return true
  const { success, error } = await switchTrtcRole(role)
  if (success) currentRole = role
  else logger.warn('TRTC 角色切换失败', { role, error })
  return success
}
