import { computed, ref, watch } from 'vue'
import { removeTeammate, type Teammate } from '@/client/core/api/talent'
import { showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { attempt } from '@/client/core/http/attempt'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { onOrdersChanged } from '@/client/core/stores/changedOrders'
import { useUserStore } from '@/client/core/stores/user'
import { isolated } from '@/shared/utils/isolated'
import { onTeammateRelationChanged } from '../card/teammateRelation'
import { dedupeTeammates, getMyTeammates, setTeammateCooperation } from './teammateApi'

const quiet = { silent: true }
const size = 20

/** The talent's fixed teammates; they are read once their section is shown. */
export function useTeammates(shown: () => boolean) {
  const user = useUserStore()
  const teammates = ref<Teammate[]>([])
  const loading = ref(false)
  const finished = ref(false)
  const hasMore = computed(() => user.hasClub && !finished.value)
  /** The teammate whose switch is being saved; one at a time. */
  const savingUid = ref(0)
  const latest = latestOnly()
  /** How many pages are shown, or on their way. */
  let pages = 0

  /**
   * Reads all that is shown: rows move up when a teammate goes. After an own change, too, for what was
   * being read meanwhile knows less.
   */
  async function read(): Promise<void> {
    const reading = Array.from({ length: pages }, (_, place) =>
      getMyTeammates({ page: place + 1, size }, quiet),
    )
    const answers = await latest(Promise.all(reading), read).catch(() => [])
    // A later one brings it.
    if (!answers) return
    loading.value = false
    const last = answers.at(-1)
    if (!last) return
    teammates.value = dedupeTeammates(answers.flatMap(({ list }) => list))
    finished.value = last.list.length < size
  }

  async function loadMore(): Promise<void> {
    if (loading.value || finished.value) return
    loading.value = true
    pages += 1
    await read()
  }

  watch(
    [shown, () => user.hasClub],
    ([isShown, hasClub]) => {
      if (!isShown || !hasClub || teammates.value.length || loading.value) return
      pages = 0
      finished.value = false
      void loadMore()
    },
    { immediate: true },
  )

  onFailedChange(['/talent/teammate'], read)
  onTeammateRelationChanged(read)
  // Any notice may tell that a teammate has agreed, or broken it off.
  onOrdersChanged(read)

  async function remove({ talent_id, talent_uid, nickname }: Teammate): Promise<void> {
    const confirmed = await showAppConfirm({
      title: '删除队友',
      description: `确认将「${isolated(nickname)}」从固定队友中移除？此操作不可撤销。`,
      confirmLabel: '删除',
      destructive: true,
    })
    if (!confirmed) return
    const texts = { done: '已删除队友', failed: '删除队友失败' }
    if (!(await attempt(removeTeammate(talent_id, quiet), texts))) return
    teammates.value = teammates.value.filter((mate) => mate.talent_uid !== talent_uid)
    void read()
  }

  async function setCooperation(mate: Teammate, together: boolean): Promise<void> {
    const { talent_id, talent_uid, is_cooperate: before } = mate
    const is_cooperate = together ? 1 : 2
    if (savingUid.value || talent_id <= 0 || is_cooperate === before) return
    savingUid.value = talent_uid
    mark(talent_uid, is_cooperate)
    const saving = setTeammateCooperation({ talent_id, is_cooperate }, quiet)
    if (await attempt(saving, { failed: '设置一起接单失败' })) void read()
    else mark(talent_uid, before)
    savingUid.value = 0
  }

  /** By the uid: a further page may have brought a newer record of the same teammate. */
  function mark(uid: number, is_cooperate: number): void {
    const mate = teammates.value.find(({ talent_uid }) => talent_uid === uid)
    if (mate) mate.is_cooperate = is_cooperate
  }

  return { teammates, loading, hasMore, savingUid, loadMore, remove, setCooperation }
}
