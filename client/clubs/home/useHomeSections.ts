import { computed, ref, shallowRef } from 'vue'
import { getGameCategories } from '@/client/core/api/games'
import { latestOnly } from '@/client/core/http/latestOnly'
import type { RequestOptions } from '@/client/core/http/request'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { getHomeBanners, getKingkongEntries } from './homeApi'

const logger = createLogger('Home')
const warn = failureWarner(logger)

/** A part that can't be loaded stays away, or as it was, until the server is back. */
function useSection<Item>(name: string, read: (options: RequestOptions) => Promise<Item[]>) {
  const items = shallowRef<Item[]>([])
  const reload = () => load('刷新')
  const latest = latestOnly()

  async function load(what = '加载'): Promise<void> {
    const reading = latest(read({ silent: true }), reload)
    const answer = await reading.catch(warn(`首页${name}${what}失败`))
    if (answer) items.value = answer
  }

  return { items, load, reload }
}

/** What stands above the clubs. */
export function useHomeSections() {
  const banners = useSection(' banner ', getHomeBanners)
  const categories = useSection('游戏分类', (options) => getGameCategories({}, options))
  const shortcuts = useSection('金刚区入口', getKingkongEntries)
  const loading = ref(true)
  const shownBanners = computed(() => banners.items.value.filter(({ cover }) => cover))
  const shownCategories = computed(() => categories.items.value.filter(({ icon }) => icon))

  /** All parts are shown at once, when the last has come. */
  async function load(): Promise<void> {
    logger.info('首页加载')
    await Promise.all([banners.load(), categories.load(), shortcuts.load()])
    loading.value = false
    logger.info('首页数据加载完成', {
      bannerCount: banners.items.value.length,
      visibleBannerCount: shownBanners.value.length,
      gameCategoryCount: categories.items.value.length,
      visibleGameCategoryCount: shownCategories.value.length,
      shortcutCount: shortcuts.items.value.length,
    })
  }

  function reload(): void {
    void banners.reload()
    void shortcuts.reload()
    // They hardly change, but must not stay away for good after one failure.
    if (!categories.items.value.length) void categories.reload()
  }

  return {
    banners: shownBanners,
    categories: shownCategories,
    shortcuts: shortcuts.items,
    loading,
    load,
    reload,
  }
}
