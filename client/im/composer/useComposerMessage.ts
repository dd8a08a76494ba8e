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
  const unanswered = ref(0)
  const sending = computed(() => unanswered.value > 0)
  /** Come back together, in the order in which they were written. */
  const refused: { written: Node[]; answered?: MessageQuote }[] = []
  const canSend = computed(
    () => !sending.value && (hasText.value || pendingAttachments.value.length > 0),
  )

  function testContent(): void {
    if (!editor.value) return
    isEmpty.value = !editor.value.textContent && !editor.value.querySelector('img')
    hasText.value = serializeComposerEditor(editor.value).text.trim() !== ''
  }

  /** Chats take one message at a time. */
  const inTurn = createSerialQueue()

  /** Words leave the editor at once, for more may follow; files stay until they are sent. */
  async function send(): Promise<void> {
    const hasFiles = pendingAttachments.value.length > 0
    if (!editor.value || !(hasFiles ? canSend.value : hasText.value)) return
    const written = [...editor.value.childNodes]
    const files = splitMediaFiles(pendingAttachments.value.map(({ file }) => file))
    const message = { ...serializeComposerEditor(editor.value), ...files, quote: quote.value }
    unanswered.value += 1
    if (!hasFiles) clear()
    try {
      await inTurn(() => hand(message))
      if (hasFiles) clear()
    } catch {
      // Whoever sends has told the user.
      if (!hasFiles) refused.push({ written, answered: message.quote })
    }
    unanswered.value -= 1
    if (sending.value) return
    bringBack(refused.splice(0))
    await nextTick()
    if (!editor.value) return
    // For whoever keeps the draft.
    editor.value.dispatchEvent(new Event('input', { bubbles: true }))
    // The user may have gone on elsewhere meanwhile.
    if (document.activeElement === document.body) focusEditor(editor.value)
  }

  /** Above what has been written since. */
  function bringBack(messages: typeof refused): void {
    if (!editor.value || !messages.length) return
    const isAlone = isEmpty.value
    const lines = messages.flatMap(({ written }) => [...written, document.createElement('br')])
    editor.value.prepend(...(isAlone ? lines.slice(0, -1) : lines))
    if (isAlone && document.activeElement === editor.value) moveCaretToEnd(editor.value)
    quote.value ??= messages.find(({ answered }) => answered)?.answered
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
    inTurn,
    send,
  }
}
