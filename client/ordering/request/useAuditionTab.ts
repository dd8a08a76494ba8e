import { tryOnScopeDispose } from '@vueuse/core'
import { ref, shallowRef, watch } from 'vue'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { confirmLeaveForAudition } from '../audition/confirmLeaveForAudition'

/** The audition room beside the choice of talents: it keeps its voice while the other tab shows. */
export function useAuditionTab(audioRoomId: () => number) {
  const tab = ref<'select' | 'audition'>('select')
  /** The user has left any other voice room, so this one can be entered. */
  const prepared = ref(false)
  const preparing = ref(false)
  const voiceOnline = ref(false)
  const speakingUids = shallowRef<readonly number[]>([])
  const onlineUids = shallowRef<readonly number[]>([])
  let offered = false

  async function prepare(): Promise<void> {
    if (prepared.value || preparing.value) return
    const room = audioRoomId()
    preparing.value = true
    const agreed = await confirmLeaveForAudition()
    preparing.value = false
    // The room may have closed while the user thought about it.
    prepared.value = agreed && room === audioRoomId()
  }

  async function openAudition(): Promise<void> {
    if (preparing.value) return
    await prepare()
    if (prepared.value) tab.value = 'audition'
  }

  function reset(): void {
    // Nobody should leave another room for one that has closed.
    if (preparing.value) useAppConfirmDialogHost().close(false)
    tab.value = 'select'
    prepared.value = false
    voiceOnline.value = false
    speakingUids.value = []
    onlineUids.value = []
  }

  watch(
    audioRoomId,
    (id) => {
      if (id <= 0) return reset()
      if (offered) return
      offered = true
      void prepare()
    },
    { immediate: true },
  )

  tryOnScopeDispose(reset)

  return { tab, prepared, preparing, voiceOnline, speakingUids, onlineUids, openAudition, reset }
}
