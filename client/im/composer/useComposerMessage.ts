import { computed, nextTick, type Ref, ref, shallowRef } from 'vue'
import { isBlankText } from '@/client/core/im/messages'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { splitMediaFiles } from '../media/chatMedia'
import { sentFiles } from '../media/sentFiles'
import type { ComposerSendPayload, MessageQuote } from '../model/chatTypes'
import { focusEditor, moveCaretToEnd } from './editorCaret'
import { serializeComposerEditor } from './editorText'
import { followMessage } from './leavingMessages'
import { usePendingAttachments } from './usePendingAttachments'

/** What has left the composer, to come back if it's refused. */
interface Departed {
  written?: Node[]
  answered?: MessageQuote
  files?: File[]
}

/** What is being written, with its files and the message it answers; it outlives a failed send. */
export function useComposerMessage(
  editor: Readonly<Ref<HTMLElement | null>>,
  hand: (message: ComposerSendPayload) => Promise<void> | void,
) {
  const {
    pendingAttachments,
    addPendingFiles,
    removePendingAttachment,
    clearPendingAttachments,
    dropSentAttachments,
  } = usePendingAttachments()
  const quote = shallowRef<MessageQuote>()
  const isEmpty = ref(true)
  const hasText = ref(false)
  const unanswered = ref(0)
  const sending = computed(() => unanswered.value > 0)
  /** Files stay until they are sent, and nothing changes beside them. */
  const held = ref(false)
  /** Come back together, in the order in which they were written. */
  const refused: Departed[] = []
  const canSend = computed(
    () => !held.value && (hasText.value || pendingAttachments.value.length > 0),
  )

  function testContent(): void {
    if (!editor.value) return
    isEmpty.value = !editor.value.textContent && !editor.value.querySelector('img')
    hasText.value = !isBlankText(serializeComposerEditor(editor.value).text)
  }

  /** Chats take one message at a time. */
  const inTurn = createSerialQueue()

  /** Words leave the editor at once, for more may follow. */
  async function send(): Promise<void> {
    if (!editor.value || !canSend.value) return
    const written = [...editor.value.childNodes]
    const files = splitMediaFiles(pendingAttachments.value.map(({ file }) => file))
    const message = { ...serializeComposerEditor(editor.value), ...files, quote: quote.value }
    if (!pendingAttachments.value.length) {
      clear()
      return deliver(message, { written, answered: message.quote })
    }
    held.value = true
    await deliver(message, {}, clear)
  }

  /** Files that go by themselves. */
  async function sendFiles(given: readonly File[]): Promise<void> {
    const media = splitMediaFiles(given)
    const files = [...media.images, ...media.videos, ...media.audios]
    await deliver({ text: '', atUserIds: [], ...media }, { files })
  }

  async function deliver(
    message: ComposerSendPayload,
    departed: Departed,
    onSent = () => {},
  ): Promise<void> {
    unanswered.value += 1
    const sent = inTurn(async () => {
      try {
        // Nothing overtakes a refused message, or goes to the chat that has taken this one's place.
        if (refused.length || !editor.value) throw new Error('Not sent')
        await hand(message)
        onSent()
        return true
      } catch {
        // Whoever sends has told the user.
        refused.push(departed)
        return false
      }
    })
    await followMessage(sent)
    unanswered.value -= 1
    if (sending.value) return
    held.value = false
    dropSentAttachments()
    bringBack(refused.splice(0))
    await nextTick()
    if (!editor.value) return
    // For whoever keeps the draft.
    editor.value.dispatchEvent(new Event('input', { bubbles: true }))
    // The user may have gone on elsewhere meanwhile.
    if (document.activeElement === document.body) focusEditor(editor.value)
  }

  /** Above what has been written since. */
  function bringBack(departed: Departed[]): void {
    addPendingFiles(
      departed.flatMap(({ files = [] }) => files).filter((file) => !sentFiles.has(file)),
    )
    const texts = departed.flatMap(({ written }) => (written ? [written] : []))
    if (!editor.value || !texts.length) return
    const isAlone = isEmpty.value
    const lines = texts.flatMap((written) => [...written, document.createElement('br')])
    editor.value.prepend(...(isAlone ? lines.slice(0, -1) : lines))
    if (isAlone && document.activeElement === editor.value) moveCaretToEnd(editor.value)
    quote.value ??= departed.find(({ answered }) => answered)?.answered
  }

  function clear(): void {
    editor.value?.replaceChildren()
    clearPendingAttachments()
    quote.value = undefined
    testContent()
  }

  return {
    pendingAttachments,
    addPendingFiles,
    removePendingAttachment,
    quote,
    isEmpty,
    hasText,
    sending,
    held,
    canSend,
    testContent,
    inTurn,
    send,
    sendFiles,
  }
}
