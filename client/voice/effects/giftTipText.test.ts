import { expect, test } from 'vitest'
import { giftTipText } from './giftTipText'

test.each([
  ['夜航船长', '北野', '夜航船长 赠送北野 玫瑰 × 2'],
  ['一二三四五六七八', '', '一二三四五六七八 赠送 玫瑰 × 2'],
  ['一二三四五六七八九', ' ', '一二三四五六七… 赠送 玫瑰 × 2'],
  ['🌙🌙🌙🌙🌙🌙🌙🌙', '', '🌙🌙🌙🌙🌙🌙🌙🌙 赠送 玫瑰 × 2'],
  [' ', '', '神秘人 赠送 玫瑰 × 2'],
])('a gift from "%s" to "%s" reads %s', (senderName, receiverName, text) =>
  expect(giftTipText({ senderName, receiverName, giftName: '玫瑰', quantity: 2 })).toBe(text),
)
