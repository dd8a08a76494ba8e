import { isolated } from '@/shared/utils/isolated'
import type { GiftEffectTip } from './giftEffectItem'

/** What the banner says of a gift: where it has little room, long names give way to the gift. */
export function giftTipText({ senderName, receiverName, giftName, quantity }: GiftEffectTip) {
  const sender = isolated(cutDisplayName(senderName) || '神秘人')
  return {
    people: `${sender} 赠送${isolated(cutDisplayName(receiverName))} `,
    gift: `${giftName} × ${quantity}`,
  }
}

const cutDisplayName = (name: string): string => {
  const signs = [...name.trim()]
  return signs.length > 8 ? `${signs.slice(0, 7).join('')}…` : signs.join('')
}
