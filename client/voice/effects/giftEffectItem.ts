import type { GiftSentEvent } from '@/client/wallet/gifts/giftWatcher'

/** "channel" covers the room, "fullscreen" the window. */
export type GiftPlayMode = 'normal' | 'channel' | 'fullscreen'

const playModes = new Map<number, GiftPlayMode>([
  [2, 'channel'],
  [3, 'fullscreen'],
])

export const giftPlayMode = (playMode: unknown): GiftPlayMode =>
  playModes.get(Number(playMode)) ?? 'normal'

export type GiftEffectTip = GiftEffectItem['tip']
export type GiftEffectItem = NonNullable<ReturnType<typeof toGiftEffectItem>>
/** What a room plays for a gift; nothing for those without an animation. */
export function toGiftEffectItem({ payload, seq, ts }: GiftSentEvent) {
  const { gift, sender, receiver, quantity } = payload
  const url = gift.anim_url?.trim()
  if (!url) return
  return {
    id: seq ?? crypto.randomUUID(),
    url,
    /** Seconds since the epoch. */
    ts: ts ?? Math.floor(Date.now() / 1000),
    playMode: giftPlayMode(gift.play_mode),
    /** What the banner says. */
    tip: {
      senderName: sender.nickname || '神秘人',
      receiverName: receiver.nickname ?? '',
      giftName: gift.name,
      quantity,
    },
  }
}
