import { ref } from 'vue'
import { showToast } from '@/client/core/http/toast'
import { useToolboxConfig } from '@/client/core/toolbox/useToolboxConfig'
import type { ToolboxConfig } from '@/shared/settings/toolboxConfig'
import { isTypingKeyAlone } from '@/shared/utils/shortcutKeys'
import { useShortcutCapture } from '../shortcutCapture'

export type ScreenshotShortcut = Extract<keyof ToolboxConfig, `${string}Shortcut`>

/** One of the screenshot shortcuts at a time is being chosen; it holds once it is saved. */
export function useScreenshotShortcuts() {
  const { patch } = useToolboxConfig()
  const pending = ref('')

  const capturing = useShortcutCapture<ScreenshotShortcut>((shortcut) => {
    // Every key belongs to the choice, so the keyboard has no other way to the save button.
    if (shortcut === 'Enter') void save()
    else pending.value = shortcut
  })

  function start(field: ScreenshotShortcut): void {
    capturing.value = field
    pending.value = ''
  }

  function cancel(): void {
    capturing.value = undefined
  }

  async function save(): Promise<void> {
    const field = capturing.value
    if (!field) return
    if (!pending.value || isTypingKeyAlone(pending.value)) {
      showToast('组合键无效：需同时按下修饰键与主键', 'warning')
      return
    }
    const answer = await patch({ [field]: pending.value })
    if (!answer) return showToast('快捷键保存失败', 'error')
    // The user may have gone on to the other shortcut.
    const isShown = capturing.value === field
    if (answer.shortcutError) {
      if (isShown) pending.value = ''
      return showToast(answer.shortcutError, 'error')
    }
    if (isShown) cancel()
    showToast('快捷键已生效', 'success')
  }

  async function clear(field: ScreenshotShortcut): Promise<void> {
    const answer = await patch({ [field]: '' })
    if (answer) showToast('快捷键已关闭', 'success')
    else showToast('快捷键清除失败', 'error')
  }

  return { capturing, pending, start, cancel, save, clear }
}
