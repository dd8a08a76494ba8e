import { useEventListener } from '@vueuse/core'
import { ref } from 'vue'
import { formatShortcutFromEvent, isModifierPress } from '@/shared/utils/shortcutKeys'

/**
 * While the result names the shortcut that is being chosen, every key belongs to that choice, and
 * Escape gives it up.
 */
export function useShortcutCapture<Name extends string>(onPress: (shortcut: string) => void) {
  const capturing = ref<Name>()
  let consumed = false

  function onKeyDown(press: KeyboardEvent) {
    // The key that ended the choice repeats as long as it is held, and would close the dialog.
    consumed = capturing.value !== undefined || (consumed && press.repeat)
    if (!consumed) return

    press.preventDefault()
    press.stopImmediatePropagation()
    if (!capturing.value || press.repeat || isModifierPress(press)) return
    if (press.key === 'Escape') capturing.value = undefined
    else onPress(formatShortcutFromEvent(press))
  }
  useEventListener(window, 'keydown', onKeyDown, { capture: true })
  // Windows tells of this key only when it is released.
  const onKeyUp = (press: KeyboardEvent) => press.key === 'PrintScreen' && onKeyDown(press)
  useEventListener(window, 'keyup', onKeyUp, { capture: true })

  return capturing
}
