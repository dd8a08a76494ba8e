import { computed, ref, shallowRef } from 'vue'
import { type GameCategory, getGameCategories } from '@/client/core/api/games'
import { createLogger, failureWarner } from '@/client/core/log/logger'
import { getHomeBanners, getKingkongEntries, type HomeBanner, type KingkongEntry } from './homeApi'

const logger = createLogger('Home')
const warn = failureWarner(logger)
const silent = { silent: true }

/** What stands above the clubs. A part that can't be loaded stays away, or as it was. */
export function useHomeSections() {
  const banners = shallowRef<HomeBanner[]>([])
  const categories = shallowRef<GameCategory[]>([])
  const shortcuts = shallowRef<KingkongEntry[]>([])
  const loading = ref(true)
  const shownBanners = computed(() => banners.value.filter(({ cover }) => cover))
  const shownCategories = computed(() => categories.value.filter(({ icon }) => icon))

  const loadBanners = async () => {
    banners.value = await getHomeBanners(silent)
  }
  const loadShortcuts = async () => {
    shortcuts.value = await getKingkongEntries(silent)
  }
  const loadCategories = async () => {
    categories.value = await getGameCategories({}, silent)
  }

  /** All parts are shown at once, when the last has come. */
  async function load(): Promise<void> {
    logger.info('首页加载')
    await Promise.all([
      loadBanners().catch(warn('首页 banner 加载失败')),
      loadCategories().catch(warn('首页游戏分类加载失败')),
      loadShortcuts().catch(warn('首页金刚区入口加载失败')),
    ])
    loading.value = false
    logger.info('首页数据加载完成', {
      bannerCount: banners.value.length,
      visibleBannerCount: shownBanners.value.length,
      gameCategoryCount: categories.value.length,
      visibleGameCategoryCount: shownCategories.value.length,
      shortcutCount: shortcuts.value.length,
    })
  }

  function reload(): void {
    loadBanners().catch(warn('首页 banner 刷新失败'))
    loadShortcuts().catch(warn('首页金刚区入口刷新失败'))
    // They hardly change, but must not stay away for good after one failure.
    if (!categories.value.length) loadCategories().catch(warn('首页游戏分类加载失败'))
  }

  return { banners: shownBanners, categories: shownCategories, shortcuts, loading, load, reload }
}
