import { expect, test } from 'vitest'
import { giftTipText } from './giftTipText'

test.each([
  ['夜航船长', '北野', '夜航船长', '北野'],
  ['一二三四五六七八', '', '一二三四五六七八', ''],
  ['一二三四五六七八九', ' ', '一二三四五六七…', ''],
  ['🌙🌙🌙🌙🌙🌙🌙🌙', '', '🌙🌙🌙🌙🌙🌙🌙🌙', ''],
  [' ', '', '神秘人', ''],
])('a gift from "%s" to "%s" names %s and "%s"', (senderName, receiverName, sender, receiver) =>
  expect(giftTipText({ senderName, receiverName, giftName: '玫瑰', quantity: 2 })).toEqual({
    people: `${sender} 赠送${receiver} `,
    gift: '玫瑰 × 2',
  }),
)
