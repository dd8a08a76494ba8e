import { expect, test } from 'vitest'
import { updateTexts } from './updateTexts'

const same = { hasUpdate: false, currentVersion: '1.6.5', skipped: false }
const newer = { ...same, hasUpdate: true, remoteVersion: '1.7.0' }

test.each([
  [{ phase: 'idle' }, '客户端更新', '检查是否有新的客户端版本', '检查更新'],
  [{ phase: 'checking', result: same }, '客户端更新', '正在检查更新…', '检查中…'],
  [{ phase: 'skipped', result: same }, '客户端更新', '开发环境已跳过更新检查', '检查更新'],
  [{ phase: 'idle', result: same }, '客户端更新', '当前已是最新版本', '检查更新'],
  [{ phase: 'available', result: newer }, '发现新版本 1.7.0', '发现新版本 1.7.0', '下载更新'],
  [
    { phase: 'available', result: newer, isMac: true },
    '发现新版本 1.7.0',
    '发现新版本 1.7.0',
    '前往下载',
  ],
  [{ phase: 'downloading', result: newer }, '发现新版本 1.7.0', '正在下载更新…', '下载中…'],
  [
    { phase: 'downloading', result: newer, progress: 41.6 },
    '发现新版本 1.7.0',
    '正在下载更新…',
    '下载中 42%',
  ],
  [
    { phase: 'error', result: newer, errorMessage: '下载失败' },
    '发现新版本 1.7.0',
    '下载失败',
    '重试',
  ],
] as const)('%o', (state, title, status, action) => {
  expect(updateTexts(state)).toEqual({ title, status, action })
})
