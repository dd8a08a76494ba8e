/*
 * Holds the state of one chat's composer: the editor's content, the files, the quote and the
 * number of messages not yet answered. Sending empties the editor at once and passes the message
 * to the given callback. If that rejects, the nodes, files and quote go to the store of refused
 * messages, which is watched here and emptied back into the editor. Because that store is kept by
 * chat and outlives the component, a composer mounted later picks up what was refused in between.
 * Content changed by code needs a call of testContent, which renews the flags and the draft.
 */
import { useTimeoutFn } from '@vueuse/core'
import { computed, onMounted, type Ref, ref, shallowRef, watch } from 'vue'
import { showToast } from '@/client/core/http/toast'
import { isBlankText, longestText } from '@/client/core/im/messages'
import { type ChatMediaFiles, ensureMediaMimeType, splitMediaFiles } from '../media/chatMedia'
import { sentFiles } from '../media/sentFiles'
import type { ComposerSendPayload, MessageQuote } from '../model/chatTypes'
import { storedDraft } from './drafts'
import { focusEditor, moveCaretToEnd } from './editorCaret'
import { parseHtml, safeEditorHtml, serializeComposerEditor } from './editorText'
import { type Departed, giveBack, refusedIn, takeBack } from './refusedMessages'
import { usePendingAttachments } from './usePendingAttachments'

/**
 * What is being written in a chat, with its files and the message it answers. A message leaves at once,
 * for more may follow, and comes back when it's refused.
 */
export function useComposerMessage(
  editor: Readonly<Ref<HTMLElement | null>>,
  chatId: string,
  hand: (message: ComposerSendPayload) => Promise<void> | void,
) {
  const {
    pendingAttachments,
    addPendingFiles,
    removePendingAttachment,
    holdPendingFiles,
    dropHeldFiles,
  } = usePendingAttachments()
  const quote = shallowRef<MessageQuote>()
  const isEmpty = ref(true)
  const hasText = ref(false)
  // A count and not a flag, since several messages can be under way together.
  const unanswered = ref(0)
  const hasFiles = computed(() => pendingAttachments.value.some(({ leaving }) => !leaving))
  const canSend = computed(() => hasText.value || hasFiles.value)

  const draft = storedDraft(chatId)
  function testContent(): void {
    if (!editor.value) return
    // An editor that holds just a picture has no text content, yet isn't empty.
    isEmpty.value = !editor.value.textContent && !editor.value.querySelector('img')
    hasText.value = !isBlankText(serializeComposerEditor(editor.value).text)
    draft.write(isEmpty.value ? null : editor.value.innerHTML)
  }

  async function send(): Promise<void> {
    if (!editor.value || !canSend.value) return
    const message = serializeComposerEditor(editor.value)
    if (message.text.length > longestText) {
      showToast(`消息不能超过 ${longestText} 字，请分几条发送`, 'error')
      return
    }
    // The nodes themselves are kept, not their HTML, and must be collected before the editor is
    // cleared. Holding the files marks them as leaving, so the next message can't take them too.
    const departed = {
      written: [...editor.value.childNodes],
      answered: quote.value,
      files: holdPendingFiles(),
    }
    editor.value.replaceChildren()
    quote.value = undefined
    testContent()
    // The button may have had the focus.
    focusEditor(editor.value)
    await deliver({ ...message, quote: departed.answered }, departed)
  }

  /** Files that go by themselves. */
  const sendFiles = (given: readonly File[]): Promise<void> =>
    deliver(
      { text: '', atUserIds: [] },
      { written: [], files: given.flatMap((file) => ensureMediaMimeType(file) ?? []) },
    )

  async function deliver(
    message: Omit<ComposerSendPayload, keyof ChatMediaFiles>,
    departed: Departed,
  ): Promise<void> {
    unanswered.value += 1
    try {
      await hand({ ...message, ...splitMediaFiles(departed.files) })
    } catch {
      // Whoever sends has told the user.
      giveBack(chatId, departed)
    }
    unanswered.value -= 1
    // Runs before the timer that brings a refused message back. Held files are dropped by
    // identity, so in the other order the returned files would vanish again.
    dropHeldFiles(departed.files)
  }

  /** Above what has been written since. */
  function bringBack(): void {
    // Without an editor the refused messages stay in the store for a later try.
    if (!editor.value) return
    const departed = takeBack(chatId)
    addPendingFiles(departed.flatMap(({ files }) => files).filter((file) => !sentFiles.has(file)))
    // A quote chosen since then wins; otherwise the first one among the refused messages returns.
    quote.value ??= departed.find(({ answered }) => answered)?.answered
    const texts = departed.flatMap(({ written }) => (written.length ? [written] : []))
    if (!texts.length) return
    const isAlone = isEmpty.value
    // Refused "a" and "b" above a newer "c" become three lines. With nothing written since, the
    // last break is left off, so no empty line follows "b".
    const lines = texts.flatMap((written) => [...written, document.createElement('br')])
    editor.value.prepend(...(isAlone ? lines.slice(0, -1) : lines))
    if (isAlone && document.activeElement === editor.value) moveCaretToEnd(editor.value)
    testContent()
  }
  /** What waited behind a refused message is refused right after it, and comes back with it. */
  const { start: bringBackSoon } = useTimeoutFn(bringBack, 0, { immediate: false })
  watch(() => refusedIn(chatId), bringBackSoon)

  onMounted(() => {
    if (!editor.value) return
    editor.value.innerHTML = safeEditorHtml(parseHtml(draft.read() ?? ''))
    testContent()
    // Comes after the draft, because refused text is put above it and isEmpty must already be
    // right.
    bringBack()
  })

  return {
    pendingAttachments,
    addPendingFiles,
    removePendingAttachment,
    quote,
    isEmpty,
    hasText,
    sending: computed(() => unanswered.value > 0),
    canSend,
    testContent,
    send,
    sendFiles,
  }
}
