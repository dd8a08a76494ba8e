import { readText } from '@/client/core/api/readers'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useAppStore } from '@/client/core/stores/app'

const failureText = '打开入驻链接失败'

/** Shows, in the system's browser, where clubs apply to join the platform. */
export async function openSettleInPage(): Promise<void> {
  try {
    const config = await useAppStore().ensureSiteConfig()
    const address = readText(config?.settlein)
    if (!address) return showToast('暂未配置入驻链接', 'info')
    const opened = await getAppBridge()?.app.openExternal(address)
    if (!opened) showToast(failureText, 'error')
  } catch (failure) {
    showToast(getRequestErrorMessage(failure, failureText), 'error')
  }
}
