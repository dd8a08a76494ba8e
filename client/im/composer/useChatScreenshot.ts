/*
 * Asks the app's bridge for a screenshot and hands the result over as a file. A click makes a
 * request id, which marks the capture as busy until it is declined, fails or is answered. The
 * answer comes separately through the bridge's done event, and one with another id is ignored. The
 * toolbox config supplies the shortcut for the hint.
 */
import { storeToRefs } from 'pinia'
import { computed, onUnmounted, ref } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { showToast } from '@/client/core/http/toast'
import { useToolboxConfig } from '@/client/core/toolbox/useToolboxConfig'
import type { ScreenshotDone } from '@/shared/ipc/ScreenshotIpc'

/** Captures a part of the screen for the next message; only the chat windows can. */
export function useChatScreenshot(onCaptured: (image: File) => void) {
  const bridge = getAppBridge()
  const available = ['main', 'message'].includes(bridge?.role ?? '') && Boolean(bridge?.screenshot)
  const toolbox = useToolboxConfig()
  const { snapshot } = storeToRefs(toolbox)
  /** Of the capture that is under way. */
  const requestId = ref('')

  const hint = computed(() => {
    const { screenshotShortcut } = snapshot.value.config
    const shortcut = screenshotShortcut && `（快捷键 ${screenshotShortcut}）`
    return `截图${shortcut} · 按住 Shift 点击：隐藏窗口后截取`
  })

  async function startChatScreenshot({ shiftKey }: MouseEvent): Promise<void> {
    if (requestId.value) return
    const id = `chat-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`
    // Set before the bridge is asked, so that a second click is turned away and an early answer is
    // recognized.
    requestId.value = id
    const options = { requestId: id, mode: 'region', hideWindow: shiftKey } as const
    try {
      const answer = await bridge?.screenshot.start(options)
      if (!answer?.accepted) forget(id)
    } catch (failure) {
      forget(id)
      showToast((failure instanceof Error && failure.message) || '截图启动失败', 'error')
    }
  }

  function forget(id: string): void {
    // A late failure of an old request must not release a newer one.
    if (requestId.value === id) requestId.value = ''
  }

  async function finish(done: ScreenshotDone): Promise<void> {
    if (done.requestId !== requestId.value) return
    // Released before decoding, so a new capture can start meanwhile.
    requestId.value = ''
    if (done.canceled) return showToast(done.error ?? '', 'error')
    const image = await decodeImage(done.dataURL)
    if (image) onCaptured(image)
    else showToast('截图数据无效', 'error')
  }

  if (available) {
    toolbox.ensureSubscription()
    void toolbox.hydrate()
    // What onDone returns runs on unmount and ends the listening.
    onUnmounted(bridge?.screenshot.onDone(finish) ?? (() => {}))
  }

  return { available, busy: computed(() => requestId.value !== ''), hint, startChatScreenshot }
}

async function decodeImage(dataUrl: string): Promise<File | undefined> {
  // Takes "image/JPEG" from "data:image/JPEG;base64,aGk="; other types, or no data behind the
  // comma, give undefined.
  const type = /^data:(image\/[^;,]+);base64,./i.exec(dataUrl)?.[1]
  const answer = type && (await fetch(dataUrl).catch(() => undefined))
  return answer
    ? new File([await answer.blob()], `screenshot-${Date.now()}.png`, { type })
    : undefined
}
