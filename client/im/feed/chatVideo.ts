import { type InjectionKey, inject, provide } from 'vue'

export interface ChatVideo {
  url: string
  coverUrl?: string
  onError?: () => void
}

const player: InjectionKey<(video: ChatVideo) => void> = Symbol('chat-video')

/** The chat plays the videos of its messages: these may go while one is being watched. */
export const provideChatVideo = (play: (video: ChatVideo) => void): void => provide(player, play)

export const useChatVideo = (): ((video: ChatVideo) => void) => inject(player, () => undefined)
