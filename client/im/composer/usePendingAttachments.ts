import { onUnmounted, ref } from 'vue'
import { showToast } from '@/client/core/http/toast'
import {
  type ChatMediaKind,
  chatMediaKindOf,
  ensureMediaMimeType,
  getMediaDuration,
  unsupportedMediaMessage,
  validateMediaFile,
} from '../media/chatMedia'

export interface PendingAttachment {
  id: string
  file: File
  kind: ChatMediaKind
  /** Local, for previews. */
  url: string
  /** Seconds of a video, milliseconds of a voice file, once they are known. */
  duration?: number
  /** It's being sent. */
  leaving?: true
}

function toAttachment(given: File): PendingAttachment | undefined {
  const file = ensureMediaMimeType(given)
  const kind = file && chatMediaKindOf(file)
  const fault = kind ? validateMediaFile(file, kind) : unsupportedMediaMessage(given)
  if (fault) showToast(fault, 'error')
  else if (kind) return { id: crypto.randomUUID(), file, kind, url: URL.createObjectURL(file) }
}

/** The files that go out with the next message, and those that are being sent. */
export function usePendingAttachments() {
  const pendingAttachments = ref<PendingAttachment[]>([])

  /** Tells the user of each file that can't be sent, and takes the others. */
  function addPendingFiles(files: readonly File[]): void {
    const added = files.map(toAttachment).filter((one) => one !== undefined)
    pendingAttachments.value.push(...added)
    added.forEach(measure)
  }

  async function measure({ id, file, kind }: PendingAttachment): Promise<void> {
    if (kind === 'image') return
    const duration = await getMediaDuration(file, kind)
    const attachment = pendingAttachments.value.find((one) => one.id === id)
    if (attachment) attachment.duration = duration
  }

  function drop(isDropped: (attachment: PendingAttachment) => boolean): void {
    for (const { url } of pendingAttachments.value.filter(isDropped)) URL.revokeObjectURL(url)
    pendingAttachments.value = pendingAttachments.value.filter((one) => !isDropped(one))
  }
  const removePendingAttachment = (id: string) => drop((one) => one.id === id)
  onUnmounted(() => drop(() => true))

  /** They stay to be seen until they are dropped, and belong to no further message. */
  function holdPendingFiles(): File[] {
    const waiting = pendingAttachments.value.filter(({ leaving }) => !leaving)
    for (const attachment of waiting) attachment.leaving = true
    return waiting.map(({ file }) => file)
  }
  const dropHeldFiles = (files: readonly File[]) => drop(({ file }) => files.includes(file))

  return {
    pendingAttachments,
    addPendingFiles,
    removePendingAttachment,
    holdPendingFiles,
    dropHeldFiles,
  }
}
