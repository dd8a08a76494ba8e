import { computed, nextTick, type Ref, ref, shallowRef } from 'vue'
import { splitMediaFiles } from '../media/chatMedia'
import type { ComposerSendPayload, MessageQuote } from '../model/chatTypes'
import { focusEditor } from './editorCaret'
import { serializeComposerEditor } from './editorText'
import { usePendingAttachments } from './usePendingAttachments'

/** What is being written, with its files and the message it answers; it stays until it is sent. */
export function useComposerMessage(
  editor: Readonly<Ref<HTMLElement | null>>,
  hand: (message: ComposerSendPayload) => Promise<void> | void,
) {
  const { pendingAttachments, clearPendingAttachments, ...attachments } = usePendingAttachments()
  const quote = shallowRef<MessageQuote>()
  const isEmpty = ref(true)
  const hasText = ref(false)
  const sending = ref(false)
  const canSend = computed(
    () => !sending.value && (hasText.value || pendingAttachments.value.length > 0),
  )

  function testContent(): void {
    if (!editor.value) return
    isEmpty.value = !editor.value.textContent && !editor.value.querySelector('img')
    hasText.value = serializeComposerEditor(editor.value).text.trim() !== ''
  }

  async function send(): Promise<void> {
    if (!editor.value || !canSend.value) return
    const written = serializeComposerEditor(editor.value)
    const files = splitMediaFiles(pendingAttachments.value.map(({ file }) => file))
    sending.value = true
    try {
      await hand({ ...written, ...files, quote: quote.value })
      clear()
    } catch {
      // Whoever sends has told the user.
    }
    sending.value = false
    await nextTick()
    // The user may have gone on elsewhere meanwhile.
    if (editor.value && document.activeElement === document.body) focusEditor(editor.value)
  }

  function clear(): void {
    editor.value?.replaceChildren()
    clearPendingAttachments()
    quote.value = undefined
    testContent()
  }

  return {
    ...attachments,
    pendingAttachments,
    quote,
    isEmpty,
    hasText,
    sending,
    canSend,
    testContent,
    send,
  }
}
