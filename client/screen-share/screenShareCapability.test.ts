import { expect, test } from 'vitest'
import { toScreenPackageInfo } from './api/records'
import { packageDisplayName } from './screenShareCapability'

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
  const packages = [
    { package_type: 2, package_name: '标准' },
    { package_type: 3, package_name: '尊享版' },
  ]
  const info = toScreenPackageInfo({ package_type: 2, package_name: '我的标准版', packages })
  expect(packageDisplayName(type, info)).toBe(name)
})
