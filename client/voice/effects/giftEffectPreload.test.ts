import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { useGiftEffectPreloadProgress } from './giftEffectPreload'

test.each([
  ['loading', 0, 0, true, 0, '准备中'],
  ['running', 3, 1, true, 33, '1/3'],
  ['done', 0, 0, false, 100, '准备中'],
  ['done', 5, 5, false, 100, '5/5'],
] as const)('%s with %i files, %i of them done', (status, total, done, ...expected) => {
  setActivePinia(createPinia())
  const preload = useGiftEffectPreloadProgress()
  Object.assign(preload, { status, total, done })
  expect([preload.visible, preload.percent, preload.progressLabel]).toEqual(expected)
})
