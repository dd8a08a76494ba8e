import { type MaybeRefOrGetter, ref, shallowRef } from 'vue'
import { showToast } from '@/client/core/http/toast'
import {
  chatMediaKindOf,
  filterValidMediaFiles,
  splitMediaFiles,
  unsupportedMediaMessage,
} from './chatMedia'
import { useHeldFiles } from './useHeldFiles'

const isOnFeed = ({ target }: DragEvent) =>
  (target as Element).closest<HTMLElement>('[data-image-drop-zone]')?.dataset.imageDropZone ===
  'feed'

/**
 * Files dropped on a chat. The screen binds the handlers around both and marks them by the attribute
 * `data-image-drop-zone`: the chat with "feed", the composer, which has its own way, with "composer".
 */
export function useChatImageDrop(enabled: MaybeRefOrGetter<boolean>) {
  /** For `ChatImageDropDialog`, like the files. */
  const dialogOpen = ref(false)
  const files = shallowRef<File[]>([])

  function offer(dropped: File[], event: DragEvent): void {
    if (!isOnFeed(event)) return
    for (const file of dropped) {
      if (!chatMediaKindOf(file)) showToast(unsupportedMediaMessage(file), 'error')
    }
    const { images, videos, audios } = splitMediaFiles(dropped)
    files.value = filterValidMediaFiles([...images, ...videos, ...audios])
    dialogOpen.value = files.value.length > 0
  }

  return { ...useHeldFiles(offer, enabled), dialogOpen, files }
}
