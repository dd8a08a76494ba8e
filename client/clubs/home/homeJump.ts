import { useRouter } from 'vue-router'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { showToast } from '@/client/core/http/toast'
import { createLogger } from '@/client/core/log/logger'
import { openSiteLink } from '@/client/core/site/links'
import { pageUnreachable } from '@/shared/pageUnreachable'
import { errorText } from '@/shared/utils/errorText'
import type { HomeBanner, KingkongEntry } from './homeApi'

const logger = createLogger('Home')

/** Where the banners and shortcuts lead, as the server configures them. */
export function useHomeJump() {
  const router = useRouter()

  async function openRoute(name: string, label: string): Promise<void> {
    if (!name) return showToast(`${label}跳转配置缺失`, 'info')
    try {
      await router.push({ name })
    } catch {
      showToast(`${label}页面暂不可用`, 'info')
    }
  }

  const jumps = new Map<string, (url: string, label: string) => unknown>([
    ['none', () => undefined],
    ['native', openRoute],
    ['h5', openHomeWebPage],
    ['out', openSiteLink],
  ])

  /** Answers false for a type that it doesn't know. */
  function dispatchHomeJump(type: string, url: string, label: string): boolean {
    const jump = jumps.get(type.toLowerCase())
    jump?.(url, label)
    return jump !== undefined
  }

  function openBanner({ jump_type_v2: type, jump_url: url, title }: HomeBanner): void {
    const label = title || '活动'
    if (!dispatchHomeJump(type, url, label) && url) dispatchHomeJump('h5', url, label)
  }

  function openShortcut({ id, jump_type, jump_url: url, name }: KingkongEntry): void {
    if (dispatchHomeJump(jump_type || 'native', url, name || '入口')) return
    logger.warn('金刚区入口跳转类型无法识别', { id, jump_type })
  }

  return { openBanner, openShortcut }
}

async function openHomeWebPage(url: string, label: string): Promise<void> {
  const address = URL.canParse(url) ? new URL(url) : undefined
  const desktop = getAppBridge()?.window
  if (address && desktop) {
    try {
      return await desktop.openWeb(address.href)
    } catch (failure) {
      // Another window wouldn't reach it either.
      if (errorText(failure) === pageUnreachable) return showToast(pageUnreachable, 'error')
      logger.warn('首页活动窗打开失败，退回弹窗', { error: String(failure) })
    }
  }
  if (!address || !isWebAddress(address.href)) {
    logger.warn('首页跳转 URL 无效', { url })
    showToast(`${label}链接无效`, 'error')
  } else if (!openPageWindow(address.href)) {
    logger.warn('banner 弹窗也被拒绝', { url })
  }
}

export const isWebAddress = (url: string): boolean => /^https?:\/\//i.test(url)

/** Opened without a way back to this page, a window couldn't be told from a refused one. */
function openPageWindow(address: string): boolean {
  const opened = window.open('', '_blank')
  if (!opened) return false
  opened.opener = null
  opened.location.href = address
  return true
}
