import { ref, shallowRef } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import type { ScreenCaptureSource } from '@/shared/ipc/TrtcIpc'

/** The picker of windows and screens, and what it offers; a refusal is told in its place. */
export function useSourcePicker(refusal: () => string) {
  const pickerOpen = ref(false)
  const sources = shallowRef<ScreenCaptureSource[]>([])
  const sourcesLoading = ref(false)

  async function openPicker(): Promise<void> {
    if (pickerOpen.value) return
    const refused = refusal()
    if (refused) return showToast(refused, 'warning')
    sourcesLoading.value = true
    pickerOpen.value = true
    try {
      const listed = await listCaptureSources()
      if (listed) sources.value = listed
      else pickerOpen.value = false
    } catch (failure) {
      pickerOpen.value = false
      showToast(getRequestErrorMessage(failure, '获取可共享窗口失败'), 'error')
    }
    sourcesLoading.value = false
  }

  return { pickerOpen, sources, sourcesLoading, openPicker }
}

/** Nothing when the system's settings, which then open, have to allow it first. */
async function listCaptureSources(): Promise<ScreenCaptureSource[] | undefined> {
  const bridge = getAppBridge()
  const isRefused = await isCaptureRefused()
  const answer = await bridge?.trtc.getScreenCaptureSources()
  if (answer?.success && answer.sources.length > 0) return answer.sources
  if (!isRefused) throw new Error(answer?.success ? '没有找到可共享的窗口或显示器' : answer?.error)
  showToast('请先在系统设置中允许澄野录制屏幕', 'warning')
  await bridge?.permission.openSystemAudioSettings()
}

/** macOS lets no program see other windows until the user allows it. */
async function isCaptureRefused(): Promise<boolean> {
  const bridge = getAppBridge()
  if (bridge?.platform !== 'darwin') return false
  const answer = await bridge.permission.getSystemAudioStatus().catch(() => undefined)
  return answer?.status !== 'granted'
}
