import type { RequestOptions } from '@/client/core/http/request'
import { createLogger } from '@/client/core/log/logger'
import { isAppShuttingDown } from '@/client/core/session/shutdownFlag'
import { singleFlight } from '@/client/core/session/singleFlight'
import { readGiftCatalog } from '@/client/wallet/gifts/giftCatalog'
import type { GiftCatalogItem } from '@/client/wallet/gifts/records'
import { giftPlayMode } from './giftEffectItem'
import { useGiftEffectPreloadProgress } from './giftEffectPreload'
import { getSvgaBytes } from './svgaResourceCache'

const MOST_FILES = 16
const ENOUGH_BYTES = 40 * 1024 * 1024

const logger = createLogger('礼物特效预加载')

/** Fetches the largest gift animations before anybody sends one. */
export const preloadGiftEffectAssets = singleFlight(
  async (options?: RequestOptions): Promise<void> => {
    const progress = useGiftEffectPreloadProgress()
    progress.status = 'loading'
    let urls: string[]
    try {
      urls = giftPreloadUrls(await readGiftCatalog(options))
    } catch (error) {
      progress.status = 'failed'
      return logger.warn('礼物目录获取失败，放弃特效预缓存', { error: String(error) })
    }

    progress.$patch({ status: 'running', total: urls.length, done: 0 })
    let loadedBytes = 0
    for (const url of urls) {
      if (isAppShuttingDown()) return
      try {
        loadedBytes += (await getSvgaBytes(url)).file.size
      } catch (error) {
        logger.debug('预取失败，跳过', { url, error: String(error) })
      }
      progress.done++
      if (loadedBytes >= ENOUGH_BYTES) {
        progress.total = progress.done
        break
      }
    }
    progress.status = 'done'
    logger.info('礼物特效资源预缓存完成', { cached: progress.done, loadedBytes })
  },
)

/** Those that cover the window first, then those that cover the room. */
function giftPreloadUrls(gifts: readonly GiftCatalogItem[]): string[] {
  const urlsOf = (mode: 'fullscreen' | 'channel') =>
    gifts
      .filter((gift) => giftPlayMode(gift.play_mode) === mode)
      .flatMap((gift) => gift.anim_url?.trim() || [])
  return [...new Set([...urlsOf('fullscreen'), ...urlsOf('channel')])].slice(0, MOST_FILES)
}
