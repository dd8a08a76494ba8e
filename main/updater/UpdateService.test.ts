/*
 * Runs UpdateService against a local HTTP server that serves both the manifest and the installer,
 * with electron mocked and the window built by hand. A test sets what the server offers through
 * publish or manifest, and how the connection fails through isConnectionLost, then reads the
 * outcome from the returned result, the mocked shell and app, and the pushed progress. These
 * variables are shared by all tests, so the tests must not run at the same time.
 */
import { createHash } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { app, type BrowserWindow, shell } from 'electron'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { stringify } from 'yaml'
import { buildSettings } from '@/shared/buildSettings'
import { localSettings } from '@/standins/platform/localSettings'
import { push } from '../ipc/broadcast'
import { UpdateService } from './UpdateService'

vi.mock('../ipc/broadcast')
// vi.mock is hoisted above the imports, so the factory has to import tmpdir itself. net.fetch is
// the global fetch, which lets requests reach the local server.
vi.mock('electron', async () => {
  const { tmpdir } = await import('node:os')
  return {
    app: { isPackaged: true, getPath: tmpdir, quit: vi.fn() },
    net: { fetch },
    shell: { openPath: vi.fn(async () => ''), openExternal: vi.fn() },
  }
})

const installer = Buffer.from('the installer')
const sha512 = createHash('sha512').update(installer).digest('base64')
/**
 * While this is undefined the server answers 503 for a manifest. It isn't reset between tests, so
 * a test that depends on the manifest sets it first.
 */
let manifest: string | undefined
let isConnectionLost: boolean | 'halfway' = false

const server = createServer((request, response) => {
  // The first write sends the status 200 along with some text, and only then does the connection
  // break: the client sees a good answer whose body never ends.
  if (isConnectionLost === 'halfway') return response.write('version', () => response.destroy())
  if (isConnectionLost) return response.destroy()
  const isManifest = request.url?.endsWith('.yml')
  response.writeHead(isManifest && manifest === undefined ? 503 : 200)
  response.end(isManifest ? manifest : installer)
})
/**
 * A function, since the port is only known once the server listens.
 */
const address = () => `http://127.0.0.1:${(server.address() as AddressInfo).port}`

/** A window that downloads as the framework does: the page's session offers the item first. */
function createWindow(): BrowserWindow {
  const session = new EventEmitter()
  // Up to the fetch this runs synchronously, so the listener for will-download must be in place
  // before the call.
  const downloadURL = async (url: string) => {
    let path = ''
    const item = Object.assign(new EventEmitter(), {
      setSavePath: (chosen: string) => {
        path = chosen
      },
      getTotalBytes: () => installer.length,
      getReceivedBytes: () => installer.length / 2,
      // Cancelling ends the item at once with a state other than completed, which makes
      // downloadPackage reject.
      cancel: () => item.emit('done', {}, 'cancelled'),
    })
    // The listener chooses the save path during this emit; the file is written there further down.
    session.emit('will-download', {}, item, webContents)
    // An interrupted item is cancelled by its listener, so nothing may be fetched or completed
    // afterwards.
    item.emit('updated', {}, isConnectionLost ? 'interrupted' : 'progressing')
    if (isConnectionLost) return
    writeFileSync(path, Buffer.from(await (await fetch(url)).arrayBuffer()))
    item.emit('done', {}, 'completed')
  }
  const webContents = { session, downloadURL }
  return { isDestroyed: () => false, webContents } as never
}

/**
 * more comes last, so a test can spoil a single field, such as the digest, and keep the rest
 * right.
 */
const packageFor = (platform: string, more = {}) => ({
  platform,
  arch: 'x64',
  url: `${address()}/updates/setup.exe`,
  sha512,
  ...more,
})
const publish = (packages: object[], more = {}) => {
  manifest = stringify({ version: '99.0.0', releaseNotes: ['更快', '更稳'], packages, ...more })
}
const progress = () => vi.mocked(push).mock.calls.map(([, , payload]) => payload)

/**
 * Successful installations leave their folder behind, so tests compare this list before and after
 * instead of expecting it to be empty.
 */
const downloads = () => readdirSync(tmpdir()).filter((name) => name.startsWith('lumora-update-'))

beforeAll(async () => {
  // Port 0 lets the system pick a free one.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  // The settings object is changed in place because UpdateService holds the same object and reads
  // it on each call.
  Object.assign(buildSettings, localSettings(address()))
})
afterAll(() => server.close())
beforeEach(() => {
  // This forgets the recorded calls but keeps the implementations, so openPath still answers as
  // the factory set it.
  vi.clearAllMocks()
  isConnectionLost = false
  Object.assign(app, { isPackaged: true })
})

// The table is built before beforeAll has run, when there is no port yet. It therefore holds
// platform names, and packageFor is called inside the test. The remote version is reported even
// when nothing is offered, but the download page is not.
test.each([
  ['a newer version', '99.0.0', ['win32'], true],
  ['the same version', buildSettings.version, ['win32'], false],
  ['an older version', '1.0.0', ['win32'], false],
  ['a newer version for others only', '99.0.0', ['darwin'], false],
])('%s: an update is offered or not', async (_case, version, platforms, hasUpdate) => {
  publish(
    platforms.map((platform) => packageFor(platform)),
    { version, mandatory: true },
  )
  expect(await new UpdateService('win32', 'x64').check(createWindow())).toEqual({
    hasUpdate,
    currentVersion: buildSettings.version,
    remoteVersion: version,
    releaseNotes: '更快\n更稳',
    mandatory: true,
    skipped: false,
    downloadUrl: hasUpdate ? buildSettings.updatePages.win32 : undefined,
  })
})

// The four cases fail at different steps: the status, the YAML syntax, a document that is mere
// text, and a version that is none. check has to answer with the reason each time and must not
// reject.
test.each([
  ['no answer', undefined, '更新清单获取失败：503'],
  ['no YAML', '"', '更新清单无效'],
  ['no manifest', 'hello', '更新清单无效'],
  ['no version', stringify({ version: 'new' }), '更新清单无效'],
])('with %s there is no update, and the reason is told', async (_case, text, error) => {
  manifest = text
  const answer = await new UpdateService('win32', 'x64').check(createWindow())
  expect(answer).toMatchObject({ hasUpdate: false, skipped: false, error })
})

// The connection breaks either before any answer or in the middle of the body; both have to give
// the same text.
test.each([true, 'halfway'] as const)('without a network the user is told so: %s', async (lost) => {
  isConnectionLost = lost
  const answer = await new UpdateService('win32', 'x64').check(createWindow())
  expect(answer.error).toBe('无法连接更新服务器，请检查网络连接')
})

// No check comes first, so downloadAndApply asks for the manifest itself, hence the leading
// 'checking'. The item reports half of its bytes as received, which makes 50. The list has to
// match in length too, so a further push would fail the test.
test('a right package is opened and the client quits', async () => {
  publish([packageFor('win32')])
  await new UpdateService('win32', 'x64').downloadAndApply(createWindow())
  const [path = ''] = vi.mocked(shell.openPath).mock.lastCall ?? []
  expect(readFileSync(path)).toEqual(installer)
  expect(app.quit).toHaveBeenCalledOnce()
  expect(progress()).toMatchObject([
    { status: 'checking' },
    { status: 'downloading', progress: 0, version: '99.0.0' },
    { status: 'downloading', progress: 50 },
    { status: 'installing', progress: 100 },
  ])
})

// The digest cases fail after the download, so their folder has to be removed again. The other two
// are refused before a folder is made.
test.each([
  ['a wrong digest', { sha512: 'AAAA' }, '更新包 sha512 校验失败'],
  ['no digest', { sha512: undefined }, '更新包 sha512 校验失败'],
  ['an address elsewhere', { url: 'https://example.org/setup.exe' }, '更新地址不在白名单内'],
  ['another processor', { arch: 'arm64' }, '未找到适合当前平台的更新包'],
])('a package with %s is never opened or kept', async (_case, change, error) => {
  const kept = downloads()
  publish([packageFor('win32', change)])
  const install = new UpdateService('win32', 'x64').downloadAndApply(createWindow())
  await expect(install).rejects.toThrow(error)
  expect(progress().at(-1)).toMatchObject({ status: 'error', message: error, error })
  expect(shell.openPath).not.toHaveBeenCalled()
  expect(app.quit).not.toHaveBeenCalled()
  expect(downloads()).toEqual(kept)
})

test('a download that breaks off fails, and the next try begins anew', async () => {
  publish([packageFor('win32')])
  const service = new UpdateService('win32', 'x64')
  // The manifest is fetched while the connection still works, so the loss hits only the download.
  await service.check(createWindow())
  isConnectionLost = true
  const install = service.downloadAndApply(createWindow())
  await expect(install).rejects.toThrow('更新包下载失败')
  isConnectionLost = false
  await service.downloadAndApply(createWindow())
  expect(shell.openPath).toHaveBeenCalledOnce()
})

// One service is used for both tries: it has to drop the manifest with the wrong digest and fetch
// the new one, or the second try would fail like the first.
test('after a failure the next try takes what the server offers by then', async () => {
  publish([packageFor('win32', { sha512: 'AAAA' })])
  const service = new UpdateService('win32', 'x64')
  await expect(service.downloadAndApply(createWindow())).rejects.toThrow('校验失败')
  publish([packageFor('win32')])
  await service.downloadAndApply(createWindow())
  expect(shell.openPath).toHaveBeenCalledOnce()
})

test('a download that another page begins meanwhile is not taken for the update', async () => {
  publish([packageFor('win32')])
  const window = createWindow()
  // The original downloadURL is taken out before it is replaced below, and the replacement calls
  // it.
  const { session, downloadURL } = window.webContents
  const strange = Object.assign(new EventEmitter(), { setSavePath: vi.fn() })
  window.webContents.downloadURL = (url) => {
    // This offer comes first and from other contents. The service must leave it alone and go on
    // listening for its own.
    session.emit('will-download', {}, strange, {})
    downloadURL(url)
  }
  await new UpdateService('win32', 'x64').downloadAndApply(window)
  expect(strange.setSavePath).not.toHaveBeenCalled()
  expect(shell.openPath).toHaveBeenCalledOnce()
})

test('an installer that the system refuses leaves the client running', async () => {
  publish([packageFor('win32')])
  // openPath reports a refusal by resolving to a text, not by rejecting.
  vi.mocked(shell.openPath).mockResolvedValueOnce('no permission')
  const install = new UpdateService('win32', 'x64').downloadAndApply(createWindow())
  await expect(install).rejects.toThrow('no permission')
  expect(app.quit).not.toHaveBeenCalled()
})

test('macOS needs no package and only opens the page of its processor', async () => {
  // With no packages at all an update is still offered on macOS, because there only the version
  // counts.
  publish([])
  const service = new UpdateService('darwin', 'arm64')
  const { hasUpdate, downloadUrl } = await service.check(createWindow())
  expect([hasUpdate, downloadUrl]).toEqual([true, buildSettings.updatePages.darwinArm64])
  await service.downloadAndApply(createWindow())
  expect(shell.openExternal).toHaveBeenCalledWith(downloadUrl)
  expect(app.quit).not.toHaveBeenCalled()
})

test('a development build asks no server', async () => {
  Object.assign(app, { isPackaged: false })
  // A newer package is on offer, so finding none shows that the server wasn't asked: the check is
  // skipped and no package is ever chosen.
  publish([packageFor('win32')])
  const service = new UpdateService('win32', 'x64')
  expect(await service.check(createWindow())).toMatchObject({ hasUpdate: false, skipped: true })
  await expect(service.downloadAndApply(createWindow())).rejects.toThrow('未找到适合')
})
