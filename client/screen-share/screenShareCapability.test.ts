import { expect, test } from 'vitest'
import { toScreenPackageInfo } from './api/records'
import {
  clampScreenShareFps,
  clampScreenShareResolution,
  isFpsAllowed,
  isQuotaExhausted,
  isResolutionAllowed,
  packageDisplayName,
  requiredPackageForFps,
  requiredPackageForResolution,
  screenShareUpsell,
} from './screenShareCapability'

const withPlans = toScreenPackageInfo({
  package_type: 2,
  package_name: '我的标准版',
  packages: [
    { package_type: 3, package_name: '尊享版' },
    { package_type: 1, max_resolution: '720p', max_fps: 15 },
    { package_type: 2, package_name: '标准', max_resolution: '1080p', max_fps: 30 },
  ],
})

test('without an answer the package is the free one', () => {
  const free = { package_type: 1, is_free: true, quota: null, capability: null, packages: [] }
  expect(toScreenPackageInfo(null)).toMatchObject(free)
  expect(toScreenPackageInfo({ package_type: 2 }).is_free).toBe(false)
})

test.each([
  [2, '我的标准版'],
  [3, '尊享版'],
  [1, '免费版'],
  [undefined, '我的标准版'],
])('the package of type %o is called %s', (type, name) => {
  expect(packageDisplayName(type, withPlans)).toBe(name)
})

test.each([
  ['1440p', ' 2K ', true],
  ['4k', '2K', false],
  ['4k', 'unlimited', true],
  ['4k', undefined, true],
  ['720p', '480p', false],
  ['8k', '4k', false],
])('%s under a limit of %o is allowed: %s', (resolution, limit, isAllowed) => {
  expect(isResolutionAllowed(resolution, limit)).toBe(isAllowed)
})

test('a choice above the package becomes the best one within it', () => {
  expect(clampScreenShareResolution('4k', '2K')).toBe('1440p')
  expect(clampScreenShareResolution('1440p', '720p')).toBe('720p')
  expect(clampScreenShareResolution('1440p', '480p')).toBe('720p')
  expect([60, 30, 15].map((limit) => clampScreenShareFps(60, limit))).toEqual([60, 30, 15])
  expect(clampScreenShareFps(30, 10)).toBe(15)
  expect([isFpsAllowed(60), isFpsAllowed(60, 0), isFpsAllowed(60, 30)]).toEqual([true, true, false])
})

test.each([
  [null, [2, 2, 3], [2, 2, 3]],
  [withPlans, [1, 2, 3], [1, 2, 3]],
])('every choice names the smallest package that has it', (info, byResolution, byFps) => {
  const resolutions = ['720p', '1080p', '1440p']
  expect(resolutions.map((one) => requiredPackageForResolution(one, info))).toEqual(byResolution)
  expect([15, 30, 60].map((one) => requiredPackageForFps(one, info))).toEqual(byFps)
})

test('the line above the choices names the next package', () => {
  expect(screenShareUpsell()).toEqual({
    text: '升级标准版可分享更清晰的画面',
    action: '购买屏幕分享会员',
  })
  expect(screenShareUpsell(withPlans).text).toBe('升级尊享版，解锁原画与 60 帧')
  expect(screenShareUpsell({ ...withPlans, package_type: 3 }).action).toBe('续费')
})

test('only a quota that is known can be used up', () => {
  const quotaOf = (quota?: object) => toScreenPackageInfo({ quota }).quota
  const quotas = [undefined, { remain_times: 0 }, { remain_times: 1 }]
  expect(quotas.map((quota) => isQuotaExhausted(quotaOf(quota)))).toEqual([false, true, false])
})
