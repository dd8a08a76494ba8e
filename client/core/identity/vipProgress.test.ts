import { expect, test } from 'vitest'
import type { VipInfo } from '../api/userRecords'
import { vipLevel, vipProgress } from './vipProgress'

test.each([
  [12, 8],
  [0, 1],
  [2, 2],
  ['黄金', 1],
])('VIP %o wears the colours of level %i', (id, level) =>
  expect(vipLevel({ id: id as number })).toBe(level),
)

const reached = { percent: 100, line: '当前300，已达最高等级' }
const growth: [string, Partial<VipInfo>, ReturnType<typeof vipProgress>][] = [
  ['without growth', { exp_to_next: 200, next_vip: {} }, undefined],
  ['by what is missing', { exp_to_next: 200, next_vip: {}, exp: 300 }, half()],
  ['by the next level', { exp: 300, next_vip: { exp_to_next: 200, next_exp: 1000 } }, half(30)],
  ['beyond the target', { exp: 300, exp_to_next: 200, next_exp: 100, next_vip: {} }, half(100)],
  ['without a target', { exp: 300, next_vip: {} }, { percent: 0, line: '当前300' }],
  ['without a next level', { exp: 300, exp_to_next: 200 }, reached],
  ['with nothing missing', { exp: 300, exp_to_next: 0, next_vip: { next_exp: 9 } }, reached],
  ['with a next level at 0', { exp: 300, next_vip: { next_exp: 0 } }, reached],
]
test.each(growth)('progress %s', (_name, vip, progress) =>
  expect(vipProgress(vip as VipInfo)).toEqual(progress),
)

function half(percent = 60) {
  return { percent, line: '当前300，距下一级需200' }
}
