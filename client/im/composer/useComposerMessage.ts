import { computed, nextTick, type Ref, ref, shallowRef } from 'vue'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { splitMediaFiles } from '../media/chatMedia'
import type { ComposerSendPayload, MessageQuote } from '../model/chatTypes'
import { focusEditor, moveCaretToEnd } from './editorCaret'
import { serializeComposerEditor } from './editorText'
import { usePendingAttachments } from './usePendingAttachments'

/** What is being written, with its files and the message it answers; it outlives a failed send. */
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

  /** Words leave the editor at once, for more may follow; files stay until they are sent. */
  async function sendWritten(): Promise<void> {
    if (!editor.value || !canSend.value) return
    const written = [...editor.value.childNodes]
    const files = splitMediaFiles(pendingAttachments.value.map(({ file }) => file))
    const message = { ...serializeComposerEditor(editor.value), ...files, quote: quote.value }
    const hasFiles = pendingAttachments.value.length > 0
    sending.value = true
    if (!hasFiles) clear()
    try {
      await hand(message)
      if (hasFiles) clear()
    } catch {
      // Whoever sends has told the user.
      if (!hasFiles) bringBack(written, message.quote)
    }
    sending.value = false
    await nextTick()
    if (!editor.value) return
    // For whoever keeps the draft.
    editor.value.dispatchEvent(new Event('input', { bubbles: true }))
    // The user may have gone on elsewhere meanwhile.
    if (document.activeElement === document.body) focusEditor(editor.value)
  }

  /** Above what has been written since. */
  function bringBack(written: Node[], answered?: MessageQuote): void {
    if (!editor.value) return
    const isAlone = isEmpty.value
    editor.value.prepend(...written, ...(isAlone ? [] : [document.createElement('br')]))
    if (isAlone && document.activeElement === editor.value) moveCaretToEnd(editor.value)
    quote.value ??= answered
  }

  function clear(): void {
    editor.value?.replaceChildren()
    clearPendingAttachments()
    quote.value = undefined
    testContent()
  }

  /** Chats take one message at a time. */
  const inTurn = createSerialQueue()

  /** One that must wait goes as it was when this was asked; if it's written on, it stays. */
  function send(): Promise<void> {
    const asked = editor.value?.innerHTML
    return inTurn(() => (editor.value?.innerHTML === asked ? sendWritten() : undefined))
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
    inTurn,
    send,
  }
}
