import { computed, type Ref, ref, watch } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import type { SelectorOption } from './MultiLevelSelector.vue'
import { useRegions } from './regions'

const levelTitles = ['省份', '城市', '区县']

/** Region ids, the province first. Some codes part them by other signs than a comma. */
export const splitRegionCodes = (code?: string | null): string[] =>
  String(code ?? '')
    .split(/[,，/|]/)
    .map((id) => id.trim())
    .filter(Boolean)

/**
 * A hometown is nothing but its code, which is also what is saved. Names and panels follow from it
 * and from the regions read so far, so a late or failed answer can never change it.
 */
export function useHometown(code: Ref<string>) {
  const { regionCache, loadRegionLevel } = useRegions()
  const ids = computed(() => splitRegionCodes(code.value))
  /** The code whose regions have all been asked for: what is unknown then stays so. */
  const loadedCode = ref<string>()
  const latest = latestOnly()

  const regionOptionsOf = (parent?: string): SelectorOption[] =>
    [...regionCache.values()]
      .filter(({ pid }) => String(pid) === parent)
      .sort((one, other) => one.name.localeCompare(other.name, 'zh-CN'))
      .map(({ id, name, level }) => ({ id: String(id), name, hasChildren: level < 3 }))

  const levels = computed(() =>
    levelTitles.map((title, depth) => ({
      title,
      options: regionOptionsOf(['0', ...ids.value][depth]),
    })),
  )

  const selection = computed({
    get: () =>
      levels.value.flatMap(({ options }, depth) =>
        options.filter(({ id }) => id === ids.value[depth]),
      ),
    set: (options) => {
      code.value = options.map(({ id }) => id).join(',')
    },
  })

  const label = computed(() => {
    const names = ids.value.map((id) => regionCache.get(id)?.name)
    if (names.includes(undefined) && loadedCode.value !== code.value) return ''
    return names.map((name, depth) => name ?? ids.value[depth]).join(' / ')
  })

  /** Reads what the panels and the label still lack. */
  async function load(): Promise<void> {
    const parents = [0, ...ids.value.map(Number)].slice(0, levelTitles.length)
    const lacking = parents.map((parent, depth) => {
      const id = ids.value[depth]
      const isRead = id ? regionCache.has(id) : levels.value[depth]?.options.length
      return isRead || Number.isNaN(parent) ? undefined : loadRegionLevel(parent, depth + 1)
    })
    try {
      if (await latest(Promise.all(lacking), load)) loadedCode.value = code.value
    } catch {
      // The request has said so, and opening the panels asks again, too.
    }
  }
  watch(code, load, { immediate: true })

  return { levels, selection, label, load }
}
