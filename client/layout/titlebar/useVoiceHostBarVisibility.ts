import { computed } from 'vue'
import { useRoute } from 'vue-router'
import { useFloatingWindowStore } from '@/client/voice/handoff/floatingWindow'
import { classifyVoiceNavigation } from '@/client/voice/handoff/voiceNavigation'
import { getActiveVoiceSession, isAuditionRoomSession } from '@/client/voice/session/state'

/** The pill stands in for the room's own screen while a voice room runs out of sight. */
export function useVoiceHostBarVisibility() {
  const route = useRoute()
  const floatingWindow = useFloatingWindowStore()

  const isRoomOutOfSight = computed(() => {
    const session = getActiveVoiceSession()
    // An audition room ends with its screen.
    if (!session || isAuditionRoomSession(session) || route.name === 'club-channel') return false
    const place = classifyVoiceNavigation(route, session.target.clubId)
    return place === 'leave-context' || place === 'same-club'
  })
  const showVoiceHostBar = computed(
    () => floatingWindow.isFloatingWindowOpen || isRoomOutOfSight.value,
  )
  const hostBarLeadingWidthPx = computed(() => (showVoiceHostBar.value ? 176 : 0))

  return { showVoiceHostBar, hostBarLeadingWidthPx }
}
