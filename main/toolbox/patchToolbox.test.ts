import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { broadcast } from '../ipc/broadcast'
import { userDataStore } from '../store/UserDataStore'
import { patchToolbox } from './patchToolbox'
import { screenshotService } from './ScreenshotService'

const { registered } = vi.hoisted(() => ({ registered: new Set<string>() }))

vi.mock('../ipc/broadcast')
vi.mock('electron', () => {
  const folder = mkdtempSync(join(tmpdir(), 'toolbox-'))
  const getPath = (name: string) => {
    if (name === 'videos') throw new Error('no such folder')
    return name === 'userData' ? folder : `/${name}`
  }
  const globalShortcut = {
    register(accelerator: string) {
      if (accelerator === 'Ctrl+Nonsense') throw new TypeError('conversion failure')
      if (accelerator === 'Ctrl+Taken' || registered.has(accelerator)) return false
      registered.add(accelerator)
      return true
    },
    unregister: (accelerator: string) => registered.delete(accelerator),
  }
  return { app: { isPackaged: true, getPath }, globalShortcut }
})

const taken = (name: string, combination: string) =>
  `${name} ${combination} 注册失败，可能已被其他应用占用`
const same = '全屏截图快捷键与截图快捷键相同，未注册'

describe('what is stored is what is registered', () => {
  beforeEach(() => {
    userDataStore.patchToolbox({
      screenshotShortcut: 'Ctrl+A',
      fullscreenScreenshotShortcut: 'Ctrl+B',
    })
    screenshotService.applyShortcuts(userDataStore.getToolbox())
  })

  test.each([
    ['a free one', 'Ctrl+C', undefined, ['Ctrl+C', 'Ctrl+B'], undefined],
    ['one cleared', '', undefined, ['', 'Ctrl+B'], undefined],
    ['both cleared', '', '', ['', ''], undefined],
    ['both exchanged', 'Ctrl+B', 'Ctrl+A', ['Ctrl+B', 'Ctrl+A'], undefined],
    [
      'taken by another program',
      'Ctrl+Taken',
      undefined,
      ['Ctrl+A', 'Ctrl+B'],
      taken('截图快捷键', 'Ctrl+Taken'),
    ],
    [
      'unreadable',
      undefined,
      'Ctrl+Nonsense',
      ['Ctrl+A', 'Ctrl+B'],
      taken('全屏截图快捷键', 'Ctrl+Nonsense'),
    ],
    ['both equal', 'Ctrl+C', 'Ctrl+C', ['Ctrl+C', 'Ctrl+B'], same],
    ["the other's value", 'Ctrl+B', undefined, ['Ctrl+A', 'Ctrl+B'], same],
    ["the first one's value", undefined, 'Ctrl+A', ['Ctrl+A', 'Ctrl+B'], same],
    [
      'one taken, one in its old place',
      'Ctrl+Taken',
      'Ctrl+A',
      ['Ctrl+A', 'Ctrl+B'],
      taken('截图快捷键', 'Ctrl+Taken'),
    ],
  ])('%s', (_case, region, fullscreen, expected, shortcutError) => {
    const answer = patchToolbox({
      screenshotShortcut: region,
      fullscreenScreenshotShortcut: fullscreen,
    })
    const { screenshotShortcut, fullscreenScreenshotShortcut } = userDataStore.getToolbox()
    expect([screenshotShortcut, fullscreenScreenshotShortcut]).toEqual(expected)
    expect([...registered].sort()).toEqual(expected.filter(Boolean).sort())
    expect(answer.shortcutError).toBe(shortcutError)
  })
})

test('folders that are not chosen are those of the system, the next best when it has none', () => {
  const answer = patchToolbox({ screenRecordDir: '  ', voiceRecordDir: '/voices' })
  expect(answer.snapshot.effectiveDirs).toEqual({
    screenRecordDir: '/downloads',
    voiceRecordDir: '/voices',
    screenshotDir: '/pictures',
  })
  expect(vi.mocked(broadcast).mock.lastCall?.[1]).toEqual(answer.snapshot)
})
