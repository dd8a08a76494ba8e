import { onScopeDispose, shallowRef } from 'vue'
import { useRoute } from 'vue-router'
import { readPositiveInteger } from '@/client/core/api/readers'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { identityKeySet, matchesIdentity } from '@/client/core/im/roomIdentity'
import { createLogger, logError } from '@/client/core/log/logger'
import type { FloatingMember } from '@/shared/ipc/floatingPayload'

/** Quieter than this, of 100, is no speech. */
const quiet = 3

const logger = createLogger('浮窗')

/** The floated room as the desktop process tells of it: who sits on a seat, and who speaks. */
export function useFloatingVoice() {
  const bridge = getAppBridge()
  const route = useRoute()
  const seated = shallowRef<FloatingMember[]>([])
  const speakingKeys = shallowRef<ReadonlySet<string>>(new Set())
  let shownRoomId = 0

  function show(roomId: number, members: readonly FloatingMember[]): void {
    shownRoomId = roomId
    seated.value = members.filter(({ onMic }) => onMic === true)
  }

  async function start(): Promise<void> {
    const answer = await bridge?.floating.getSession().catch((failure) => {
      logError(logger, failure, { stage: 'init:getSession' })
    })
    const { roomId = readPositiveInteger(route.query.roomId), members = [] } = answer?.success
      ? answer.data
      : {}
    if (!roomId) {
      logger.warn('浮窗无法获取会话数据，即将关闭')
      await bridge?.window.closeFloating()
      return
    }
    show(roomId, members)
    logger.info('浮窗会话已初始化', { roomId, members: members.length })
  }

  // From the start: what comes before the session's own answer is part of it.
  const subscriptions = [
    bridge?.floating.onMembersUpdated(({ roomId, members }) => {
      if (roomId === shownRoomId) show(roomId, members)
    }),
    bridge?.trtc.onUserVolumes(({ userVolumes }) => {
      const loud = userVolumes.filter(({ volume }) => volume > quiet)
      speakingKeys.value = identityKeySet(loud.map(({ userId }) => userId))
    }),
  ]
  onScopeDispose(() => {
    for (const end of subscriptions) end?.()
  })
  void start()

  return {
    seated,
    isSpeaking: (member: FloatingMember) => matchesIdentity(member, speakingKeys.value),
  }
}
