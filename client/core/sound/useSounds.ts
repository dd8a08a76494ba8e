import { usePreferences } from '../preferences/preferences'
import { resolveSoundUrl, type SoundId } from './soundFiles'

type SoundKind = 'roomJoin' | 'message' | 'order' | 'grabOrder'

const throttleMs = 400

let playing: HTMLAudioElement | undefined
const lastPlayedAt: Partial<Record<SoundKind, number>> = {}

/** The client's notification sounds, as the user chose them. */
export const useSounds = () => ({
  /** For the listen buttons: whatever the switches say, and at once. */
  previewSound,
  playRoomJoinSound: () => notify('roomJoin'),
  playMessageSound: () => notify('message'),
  playOrderSound: () => notify('order'),
  playGrabOrderSound: () => notify('grabOrder'),
})

/** One sound at a time in a page: a new one cuts the old one off. `volume` is 0 to 100. */
export function playSoundUrl(url: string, volume: number): void {
  playing?.pause()
  playing = new Audio(url)
  playing.volume = Math.min(Math.max(volume / 100, 0), 1)
  playing.play().catch(() => undefined)
}

const chosen = () => usePreferences().preferences.notification

function previewSound(id: SoundId): void {
  const url = resolveSoundUrl(id)
  if (url) playSoundUrl(url, chosen().volume)
}

function notify(kind: SoundKind): void {
  const notification = chosen()
  if (!notification[`${kind}SoundEnabled`]) return
  const now = performance.now()
  if (now - (lastPlayedAt[kind] ?? Number.NEGATIVE_INFINITY) < throttleMs) return
  lastPlayedAt[kind] = now
  previewSound(notification[`${kind}SoundId`])
}
