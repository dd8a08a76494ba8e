import { storeToRefs } from 'pinia'
import { ref, watch } from 'vue'
import type { CustomerServiceAgent } from '@/client/core/api/site'
import { useClubCustomerService } from '@/client/core/dialogs/useClubCustomerService'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getClubCustomerServiceList } from './staffApi'

/** Loads a club's staff each time its dialog opens; a failure reads as no staff. */
export function useClubStaff() {
  const { modalOpen, modalClubId } = storeToRefs(useClubCustomerService())
  const staff = ref<CustomerServiceAgent[]>([])
  const loading = ref(false)
  const latest = latestOnly()

  const ask = async (clubId: number | null) =>
    clubId ? getClubCustomerServiceList(clubId, { silent: true }) : []

  async function load(): Promise<void> {
    if (!modalOpen.value) return
    staff.value = []
    loading.value = true
    const answer = await latest(ask(modalClubId.value), load).catch(() => [])
    if (!answer) return
    staff.value = answer
    loading.value = false
  }
  watch([modalOpen, modalClubId], load, { immediate: true })

  return { staff, loading }
}
