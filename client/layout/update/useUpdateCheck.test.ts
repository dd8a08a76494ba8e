import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import type { UpdateCheckResult } from '@/shared/ipc/UpdateIpc'
import { clearUpdateCheckCache } from './updateCheckCache'
import { useUpdateCheck } from './useUpdateCheck'

const answer = (changes: Partial<UpdateCheckResult> = {}): UpdateCheckResult => ({
  hasUpdate: false,
  currentVersion: '1.6.5',
  skipped: false,
  ...changes,
})
const newer = answer({ hasUpdate: true, remoteVersion: '1.7.0' })
const failed = answer({ error: '更新清单获取失败：404' })

const check = vi.fn<() => Promise<UpdateCheckResult>>()
const download = vi.fn<() => Promise<void>>()
let bridge: FakeAppBridge
const openPage = (platform: 'win32' | 'darwin' = 'win32') => {
  bridge = installFakeAppBridge({ platform, update: { check, download } })
}
const openCard = (...options: Parameters<typeof useUpdateCheck>) => {
  const scope = effectScope()
  const card = scope.run(() => useUpdateCheck(...options))
  if (!card) throw new Error('The scope has ended')
  return { ...card, close: () => scope.stop() }
}

beforeEach(() => {
  vi.useFakeTimers()
  clearUpdateCheckCache()
  check.mockReset().mockResolvedValue(answer())
  download.mockReset().mockResolvedValue()
  openPage()
})

test('one answer serves every card for five minutes, unless somebody insists', async () => {
  const card = openCard()
  await Promise.all([card.runCheck(), openCard().runCheck()])
  vi.advanceTimersByTime(300_000)
  await openCard().runCheck()
  expect(check).toHaveBeenCalledTimes(1)

  await card.runCheck(true)
  expect(check).toHaveBeenCalledTimes(2)
  vi.advanceTimersByTime(300_001)
  await card.runCheck()
  expect(check).toHaveBeenCalledTimes(3)
})

test.each([
  [answer(), 'idle', ''],
  [newer, 'available', ''],
  [answer({ skipped: true }), 'skipped', ''],
  [failed, 'error', '更新清单获取失败：404'],
])('an answer says the same when it is read again (%#)', async (given, phase, message) => {
  check.mockResolvedValue(given)
  for (const card of [openCard(), openCard()]) {
    await card.runCheck()
    expect([card.phase.value, card.errorMessage.value]).toEqual([phase, message])
  }
  expect(check).toHaveBeenCalledTimes(1)
})

test('a running download keeps its progress, whoever asks for a check', async () => {
  check.mockResolvedValue(newer)
  let fail = (_failure: Error) => {}
  download.mockReturnValue(new Promise((_, reject) => (fail = reject)))
  const card = openCard()
  await card.runCheck()
  const done = card.startDownload()
  const tell = (progress: number) =>
    bridge.emit('update', 'onProgress', { status: 'downloading', message: '', progress })
  tell(40)
  await card.runCheck()
  expect([card.phase.value, card.progress.value?.progress]).toEqual(['downloading', 40])

  fail(new Error('disk full'))
  await done
  tell(60)
  expect([card.phase.value, card.progress.value?.progress]).toEqual(['error', 40])
  expect(card.errorMessage.value).toBe('下载失败，请稍后重试')
})

test('macOS opens a page and shows no download', async () => {
  openPage('darwin')
  check.mockResolvedValue(newer)
  const card = openCard()
  await card.runCheck()
  await card.startDownload()
  expect(card.phase.value).toBe('available')
  expect(bridge.update.onProgress).not.toHaveBeenCalled()

  download.mockRejectedValue(new Error('no browser'))
  await card.startDownload()
  expect(card.errorMessage.value).toBe('无法打开下载页面，请稍后重试')
})
