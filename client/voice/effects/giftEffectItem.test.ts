import { expect, test } from 'vitest'
import { giftPlayMode, toGiftEffectItem } from './giftEffectItem'

test.each([
  [2, 'channel'],
  ['3', 'fullscreen'],
  [1, 'normal'],
  [undefined, 'normal'],
])('the play mode %o is %s', (value, mode) => expect(giftPlayMode(value)).toBe(mode))

const gift = { gift_catalog_id: 1, name: '星愿瓶', play_mode: 2 }
const payload = { gift, sender: {}, receiver: { nickname: '小满' }, quantity: 3 }

test('a gift plays when it has an animation, also one from nobody known', () => {
  expect(toGiftEffectItem({ payload })).toBeUndefined()
  const animated = { ...payload, gift: { ...gift, anim_url: ' https://a.example/1.svga ' } }
  expect(toGiftEffectItem({ payload: animated, seq: '9', ts: 5 })).toEqual({
    id: '9',
    url: 'https://a.example/1.svga',
    ts: 5,
    playMode: 'channel',
    tip: { senderName: '神秘人', receiverName: '小满', giftName: '星愿瓶', quantity: 3 },
  })
})
