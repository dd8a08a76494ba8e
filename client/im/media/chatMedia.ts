import { pending } from '@/client/core/pending'
import type { ComposerSendPayload } from '../model/chatTypes'

export type ChatMediaFiles = Pick<ComposerSendPayload, 'images' | 'videos' | 'audios'>

/** Files that no chat can carry are left out. */
export const splitMediaFiles = pending(
  (_files: readonly File[]): ChatMediaFiles => ({ images: [], videos: [], audios: [] }),
)
