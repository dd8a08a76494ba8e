import { type MaybeRefOrGetter, ref } from 'vue'
import { pending } from '@/client/core/pending'

/**
 * Files dropped on a chat. The screen binds the handlers around both and marks them by the attribute
 * `data-image-drop-zone`: the chat with "feed", the composer, which has its own way, with "composer".
 */
export const useChatImageDrop = pending((_enabled: MaybeRefOrGetter<boolean>) => ({
  /** Files are held over the chat. */
  active: ref(false),
  /** For `ChatImageDropDialog`, like the files. */
  dialogOpen: ref(false),
  files: ref<File[]>([]),
  onDragOver(_event: DragEvent): void {},
  onDragLeave(_event: DragEvent): void {},
  onDrop(_event: DragEvent): void {},
}))
