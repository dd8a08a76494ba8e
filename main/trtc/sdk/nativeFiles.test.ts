/*
 * Checks the search for the native module and the copying of Windows files against real temporary
 * folders. Each test gets a fresh SDK folder and resources folder, neither of which exists until
 * put() writes into it. The platform is passed in or not asked for, so the tests run on any
 * system.
 */
import { existsSync, mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { resolveTrtcNativeModulePath } from './loadSdk'
import { processorFolder } from './sdkPackage'
import { syncWindowsNativeFiles } from './setupNativeRuntime'

// Being packaged makes resourcesPath the place to look and the target of the copy, and it turns
// off the copying at every start.
vi.mock('electron', () => ({ app: { isPackaged: true, getPath: () => '' } }))

let sdk: string
let resources: string

beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'trtc-sdk-'))
  sdk = join(folder, 'sdk')
  resources = join(folder, 'resources')
  // One known entry, so that the exact list of folders can be compared later.
  vi.stubEnv('Path', '/windows')
  Object.assign(process, { resourcesPath: resources })
})
afterEach(() => vi.unstubAllEnvs())

function put(...parts: string[]): string {
  const file = join(...parts)
  mkdirSync(join(file, '..'), { recursive: true })
  writeFileSync(file, '')
  return file
}

test('the native module is taken from the first place that has it', () => {
  const last = join(sdk, 'build/Release/trtc.cjs')
  expect(() => resolveTrtcNativeModulePath(sdk, 'linux')).toThrow(`TRTC 原生模块不存在: ${last}`)
  put(last)
  expect(resolveTrtcNativeModulePath(sdk, 'win32')).toBe(last)
  expect(resolveTrtcNativeModulePath(sdk, 'darwin')).toBe(last)

  // With both places filled, the more specific one wins on win32 and darwin, while linux stays
  // with the plain folder.
  const installed = put(resources, 'trtc.cjs')
  const ofProcessor = put(sdk, 'build/Release', processorFolder, 'trtc.cjs')
  expect(resolveTrtcNativeModulePath(sdk, 'win32')).toBe(installed)
  expect(resolveTrtcNativeModulePath(sdk, 'darwin')).toBe(ofProcessor)
  expect(resolveTrtcNativeModulePath(sdk, 'linux')).toBe(last)
})

test('an installed client on Windows copies the files once', () => {
  put(sdk, 'build/Release/trtc.cjs')
  put(sdk, 'build/Release/codec.dll')
  put(sdk, 'build/Release/folder/file')
  syncWindowsNativeFiles(sdk, false)
  expect(existsSync(join(resources, 'codec.dll'))).toBe(true)
  expect(existsSync(join(resources, 'folder'))).toBe(false)
  const native = join(sdk, 'build/Release')
  expect(process.env.Path).toBe([resources, native, '/windows'].join(delimiter))

  // trtc.cjs already lies in the resources, so a later file is left out until force is true. The
  // path stays at three entries because both folders are on it.
  put(native, 'new.dll')
  syncWindowsNativeFiles(sdk, false)
  expect(existsSync(join(resources, 'new.dll'))).toBe(false)
  expect(process.env.Path?.split(delimiter)).toHaveLength(3)
  syncWindowsNativeFiles(sdk, true)
  expect(existsSync(join(resources, 'new.dll'))).toBe(true)
})
