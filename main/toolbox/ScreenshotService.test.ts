import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserWindow, desktopCapturer, globalShortcut } from 'electron'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createDefaultToolboxConfig } from '@/shared/settings/toolboxConfig'
import { broadcast } from '../ipc/broadcast'
import { copyPng } from '../utils/copyPng'
import { ScreenshotService } from './ScreenshotService'
import type { RegionCapture } from './screenshotComponent'

let folder: string
vi.mock('../ipc/broadcast')
vi.mock('../utils/copyPng')
vi.mock('electron', () => ({
  app: { isPackaged: true, getPath: (name: string) => join(folder, name) },
  nativeImage: {
    createFromBuffer: (bytes: Buffer) => ({
      isEmpty: () => bytes.length === 0,
      toPNG: () => bytes,
    }),
  },
  desktopCapturer: { getSources: vi.fn() },
  globalShortcut: { register: vi.fn(() => true), unregister: vi.fn() },
  screen: {
    getCursorScreenPoint: () => ({ x: 0, y: 0 }),
    getDisplayNearestPoint: () => ({ id: 7, size: { width: 801, height: 600 }, scaleFactor: 1.25 }),
  },
}))

const region = (action: string): RegionCapture => ({
  canceled: false,
  action,
  dataURL: `data:image/png;base64,${Buffer.from('picture').toString('base64')}`,
})

const serviceWith = (start: () => Promise<RegionCapture>) =>
  new ScreenshotService(async () => ({
    createScreenshot: () => ({ start, cancel: () => {} }),
    folder: '',
  }))

const outcomes = () => vi.mocked(broadcast).mock.calls.map(([, payload]) => payload)
const savedFiles = () => readdirSync(join(folder, 'pictures'))

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'screenshot-'))
  vi.clearAllMocks()
})
afterEach(() => rmSync(folder, { recursive: true }))

test.each<[string, () => Promise<RegionCapture>, object, object]>([
  ['a picture', async () => region('done'), region('done'), { accepted: true }],
  ['a cancel', async () => ({ canceled: true }), { canceled: true }, { accepted: true }],
  [
    'a second capture',
    async () => ({ canceled: true, reason: 'busy' }),
    { canceled: true, error: '已有截图正在进行中' },
    { accepted: true },
  ],
  [
    'a failure',
    async () => Promise.reject(new Error('out of order')),
    { canceled: true, error: 'out of order' },
    { accepted: false, error: '截图失败' },
  ],
])('a region capture tells of %s', async (_case, start, outcome, answer) => {
  const onDone = vi.fn()
  expect(await serviceWith(start).startRegion({ onDone })).toEqual(answer)
  expect(onDone.mock.calls).toEqual([[outcome]])
})

test('a missing component is told like a failed capture', async () => {
  const onDone = vi.fn()
  const service = new ScreenshotService(async () => Promise.reject(new Error('no module')))
  const error = '截图组件加载失败'
  expect(await service.startRegion({ onDone })).toEqual({ accepted: false, error })
  expect(onDone.mock.calls).toEqual([[{ canceled: true, error }]])
  service.applyShortcuts({ ...createDefaultToolboxConfig(), screenshotShortcut: 'Ctrl+A' })
  await vi.mocked(globalShortcut.register).mock.lastCall?.[1]()
  expect(outcomes()).toEqual([{ success: false, error }])
})

function windowTelling(steps: string[], isVisible = true): BrowserWindow {
  const step = (name: string) => () => void steps.push(name)
  const window = { hide: step('hide'), show: step('show'), focus: step('focus') }
  return { ...window, isDestroyed: () => false, isVisible: () => isVisible } as never
}

test.each([
  [true, ['hide', 'capture', 'show', 'focus']],
  [false, ['capture']],
])('the asking window, visible: %s, is out of the picture', async (isVisible, expected) => {
  const steps: string[] = []
  const ownerWindow = windowTelling(steps, isVisible)
  const service = serviceWith(async () => {
    steps.push('capture')
    throw new Error('failed')
  })
  await service.startRegion({ hideWindow: true, ownerWindow, onDone: () => {} })
  expect(steps).toEqual(expected)
})

test('a second capture meanwhile leaves every window as it is', async () => {
  const steps: string[] = []
  const request = { hideWindow: true, ownerWindow: windowTelling(steps), onDone: vi.fn() }
  const service = serviceWith(async () => region('done'))
  const first = service.startRegion({ ...request, onDone: () => {} })
  expect(await service.startRegion(request)).toEqual({ accepted: true })
  expect(request.onDone).toHaveBeenCalledWith({ canceled: true, error: '已有截图正在进行中' })
  await first
  expect(steps).toEqual(['hide', 'show', 'focus'])
})

test.each([
  ['done', 1],
  ['clipboard', 0],
  ['save', 0],
])('a region chosen by shortcut and ended with "%s" is kept %i times', async (action, times) => {
  const service = serviceWith(async () => region(action))
  service.applyShortcuts({ ...createDefaultToolboxConfig(), screenshotShortcut: 'Ctrl+A' })
  await vi.mocked(globalShortcut.register).mock.lastCall?.[1]()
  expect(outcomes()).toHaveLength(times)
  if (times === 0) return

  const [file = ''] = savedFiles()
  expect(file).toMatch(/^lumor-screenshot-\d{8}-\d{6}\.png$/)
  expect(readFileSync(join(folder, 'pictures', file), 'utf8')).toBe('picture')
  expect(copyPng).toHaveBeenCalledOnce()
  expect(outcomes()).toEqual([{ success: true, filePath: join(folder, 'pictures', file) }])
})

test('pictures taken right after each other are all kept', async () => {
  const service = serviceWith(async () => region('done'))
  service.applyShortcuts({ ...createDefaultToolboxConfig(), screenshotShortcut: 'Ctrl+A' })
  const press = vi.mocked(globalShortcut.register).mock.lastCall?.[1]
  for (const _time of [1, 2, 3]) await press?.()
  expect(savedFiles()).toHaveLength(3)
})

test('a region without a picture is told as a failure', async () => {
  const capture = { canceled: false, action: 'done', dataURL: 'data:image/png;base64,' } as const
  const service = serviceWith(async () => capture)
  service.applyShortcuts({ ...createDefaultToolboxConfig(), screenshotShortcut: 'Ctrl+A' })
  await vi.mocked(globalShortcut.register).mock.lastCall?.[1]()
  expect(outcomes()).toEqual([{ success: false, error: '截图保存失败' }])
})

const picture = (name: string, width: number, height: number) => ({
  isEmpty: () => width === 0,
  getSize: () => ({ width, height }),
  toPNG: () => Buffer.from(`${name} ${width}x${height}`),
  resize: (size: { width: number; height: number }) => picture(name, size.width, size.height),
})

test('the whole screen is that under the pointer, dot for dot', async () => {
  vi.mocked(desktopCapturer.getSources).mockResolvedValue([
    { display_id: '1', thumbnail: picture('other', 1001, 750) },
    { display_id: '7', thumbnail: picture('this', 1000, 750) },
  ] as unknown as Electron.DesktopCapturerSource[])
  await new ScreenshotService().startFullscreen()
  const [file = ''] = savedFiles()
  expect(readFileSync(join(folder, 'pictures', file), 'utf8')).toBe('this 1001x750')
})

test.each([
  ['no screen', []],
  ['an empty picture', [{ display_id: '7', thumbnail: picture('this', 0, 0) }]],
])('%s is told as a missing permission', async (_case, sources) => {
  vi.mocked(desktopCapturer.getSources).mockResolvedValue(
    sources as unknown as Electron.DesktopCapturerSource[],
  )
  await new ScreenshotService().startFullscreen()
  expect(outcomes()).toEqual([
    { success: false, error: '无法获取屏幕画面，请检查系统屏幕录制权限' },
  ])
})
