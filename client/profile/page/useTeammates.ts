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
  const latestPage = latestOnly()
  /** How far the server's list has been read. */
  let rowsRead = 0

  async function loadMore(): Promise<void> {
    if (loading.value || finished.value) return
    loading.value = true
    const before = rowsRead
    const page = Math.floor(before / size) + 1
    const request = getMyTeammates({ page, size }, quiet)
    const answer = await latestPage(request, loadMore).catch(() => undefined)
    loading.value = false
    if (!answer) return
    teammates.value = dedupeTeammates([...teammates.value, ...answer.list])
    finished.value = answer.list.length < size
    // A teammate may have been removed meanwhile.
    rowsRead += page * size - before
  }

  watch(
    [shown, () => user.hasClub],
    ([isShown, hasClub]) => {
      if (!isShown || !hasClub || teammates.value.length || loading.value) return
      rowsRead = 0
      finished.value = false
      void loadMore()
    },
    { immediate: true },
  )

  /** All that is shown, again. */
  async function reload(): Promise<void> {
    const pages = Array.from({ length: Math.ceil(rowsRead / size) }, (_, place) =>
      getMyTeammates({ page: place + 1, size }, quiet),
    )
    const answers = await latest(Promise.all(pages).catch(() => undefined))
    if (!answers?.length) return
    teammates.value = dedupeTeammates(answers.flatMap(({ list }) => list))
    rowsRead = pages.length * size
    finished.value = (answers.at(-1)?.list.length ?? 0) < size
  }
  onFailedChange(['/talent/teammate'], reload)
  onTeammateRelationChanged(reload)
  // Any notice may tell that a teammate has agreed, or broken it off.
  onOrdersChanged(reload)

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
    // The server's list has moved up, so the next page begins earlier.
    rowsRead = Math.min(rowsRead, teammates.value.length)
  }

  async function setCooperation(mate: Teammate, together: boolean): Promise<void> {
    const { talent_id, talent_uid, is_cooperate: before } = mate
    const is_cooperate = together ? 1 : 2
    if (savingUid.value || talent_id <= 0 || is_cooperate === before) return
    savingUid.value = talent_uid
    mark(talent_uid, is_cooperate)
    const saving = setTeammateCooperation({ talent_id, is_cooperate }, quiet)
    if (!(await attempt(saving, { failed: '设置一起接单失败' }))) mark(talent_uid, before)
    savingUid.value = 0
  }

  /** By the uid: a further page may have brought a newer record of the same teammate. */
  function mark(uid: number, is_cooperate: number): void {
    const mate = teammates.value.find(({ talent_uid }) => talent_uid === uid)
    if (mate) mate.is_cooperate = is_cooperate
  }

  return { teammates, loading, hasMore, savingUid, loadMore, remove, setCooperation }
}
