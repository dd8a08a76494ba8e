import { promiseTimeout } from '@vueuse/core'
import { type MaybeRefOrGetter, nextTick, onScopeDispose, ref, toValue } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import type { CommandResult } from '@/shared/ipc/AppIpc'
import type { ScreenShareRenderAttach } from '@/shared/ipc/TrtcIpc'
import { errorText } from '@/shared/utils/errorText'

interface StreamViewOptions {
  /** What the user is told when the engine names no reason. */
  failed?: string
  /** And when it can't be asked, in place of the failure's own text. */
  unreachable?: string
  retries?: number
  pauseMs?: number
}

/** A stream of the realtime engine in an element of this page, which the next render may bring. */
export function useStreamView(
  elementId: MaybeRefOrGetter<string>,
  { failed = '共享画面加载失败', unreachable, retries = 0, pauseMs = 0 }: StreamViewOptions = {},
) {
  const isShown = ref(false)
  const error = ref('')
  let newest = 0

  async function ask(stream: ScreenShareRenderAttach): Promise<CommandResult> {
    try {
      const view = { elementId: toValue(elementId), ...stream }
      return (await getAppBridge()?.trtc.attachScreenShareView(view)) ?? { success: false }
    } catch (failure) {
      return { success: false, error: unreachable ?? errorText(failure, failed) }
    }
  }

  /** Resolves with the failure's text, once no more is tried. */
  async function attach(stream: ScreenShareRenderAttach): Promise<string | undefined> {
    const attempt = ++newest
    isShown.value = false
    error.value = ''
    await nextTick()
    for (let left = retries; attempt === newest; left--) {
      const answer = await ask(stream)
      if (attempt !== newest) return
      isShown.value = answer.success
      if (answer.success) return
      if (left === 0) {
        error.value = answer.error || failed
        return error.value
      }
      await promiseTimeout(pauseMs)
    }
  }

  /** What shows goes on. */
  function stopTrying(): void {
    newest++
  }

  function release(): void {
    stopTrying()
    isShown.value = false
    getAppBridge()?.trtc.detachScreenShareView(toValue(elementId))
  }
  onScopeDispose(release)

  return { isShown, error, attach, stopTrying, release }
}
