import { computed, ref } from 'vue'
import { numberOf } from '@/client/core/api/readers'
import { attempt } from '@/client/core/http/attempt'
import { useUserStore } from '@/client/core/stores/user'
import { setRankMode } from './rankApi'

export const rankModes = [
  { value: 0, label: '参与榜单' },
  { value: 1, label: '匿名参与' },
  { value: 2, label: '不参与' },
]

const silent = { silent: true }

/** How the user takes part in the boards: what the server says, not what was pressed. */
export function useRankMode() {
  const user = useUserStore()
  const saving = ref(false)
  const mode = computed(() => {
    const known = numberOf(user.profile?.rank_mode)
    return rankModes.some(({ value }) => value === known) ? known : 0
  })

  async function chooseMode(chosen: number): Promise<void> {
    if (chosen === mode.value || saving.value) return
    saving.value = true
    await attempt(setRankMode(chosen, silent), {
      done: '设置已生效，将在下次榜单刷新后更新',
      failed: '设置失败，请重试',
    })
    saving.value = false
    await user.refreshProfile(silent).catch(() => undefined)
  }

  return { mode, saving, chooseMode }
}
