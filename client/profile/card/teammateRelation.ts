import { createEventHook } from '@vueuse/core'
import { ref } from 'vue'
import { addTeammate, removeTeammate } from '@/client/core/api/talent'
import { showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { isolated } from '@/shared/utils/isolated'

/** The profile's `is_mutual`. 1: fixed teammates; 0: one of the two has yet to agree. */
export type TeammateRelation = 0 | 1 | undefined

/** The server doesn't say who of the two has asked, so "队友待确认" has to fit both. */
export const teammateActionLabel = (relation: TeammateRelation): string =>
  relation === undefined ? '加队友' : relation === 1 ? '取消队友' : '队友待确认'

interface Talent {
  /** That of the talent's record, not the uid. */
  talentId: number
  name: string
  relation: TeammateRelation
}

const changes = createEventHook<Pick<Talent, 'talentId' | 'relation'>>()
/** Also for the page below the card in which it was changed. */
export const onTeammateRelationChanged = changes.on

/** For a button that changes how the user stands to a talent. */
export function useTeammateRelation() {
  const changing = ref(false)

  /** Asks, makes the change and says so. */
  async function toggleRelation(
    { talentId, name, relation }: Talent,
    /** Reads the talent's profile anew. */
    reread: () => Promise<TeammateRelation>,
  ): Promise<void> {
    if (!talentId || changing.value) return
    if (!(await showAppConfirm(questionAbout(name, relation)))) return
    changing.value = true
    try {
      const changed = await (relation === 1 ? remove(talentId) : add(talentId, relation, reread))
      void changes.trigger({ talentId, relation: changed })
    } catch (failure) {
      const fallback = relation === 1 ? '取消队友失败' : '添加队友失败'
      showToast(getRequestErrorMessage(failure, fallback), 'error')
    } finally {
      changing.value = false
    }
  }

  return { changing, toggleRelation }
}

async function remove(talentId: number): Promise<undefined> {
  await removeTeammate(talentId, { silent: true })
  showToast('已取消固定队友', 'success')
}

async function add(
  talentId: number,
  relation: TeammateRelation,
  reread: () => Promise<TeammateRelation>,
): Promise<TeammateRelation> {
  await addTeammate(talentId, { silent: true })
  // It has succeeded, whatever becomes of the reading.
  const next = await reread().catch(() => (relation === 0 ? 1 : 0))
  showToast(next === 1 ? '已添加固定队友' : '队友申请已发送，等待对方确认', 'success')
  return next
}

function questionAbout(name: string, relation: TeammateRelation) {
  if (relation === 1) {
    return {
      title: '取消固定队友',
      description: `确认将「${isolated(name)}」从固定队友中移除？此操作不可撤销。`,
      confirmLabel: '取消队友',
      destructive: true,
    }
  }
  return relation === 0
    ? {
        title: '确认固定队友',
        description: `确认与「${isolated(name)}」成为固定队友？`,
        confirmLabel: '确认队友',
      }
    : {
        title: '加为固定队友',
        description: `确认将「${isolated(name)}」加为固定队友？`,
        confirmLabel: '确认',
      }
}
