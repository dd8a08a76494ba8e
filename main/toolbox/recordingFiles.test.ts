import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { shell } from 'electron'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  keepUnfinishedRecordings,
  revealVoiceRecording,
  saveScreenRecording,
} from './recordingFiles'

let folder: string
vi.mock('electron', () => ({
  app: { isPackaged: true, getPath: (name: string) => join(folder, name) },
  shell: { showItemInFolder: vi.fn(), openPath: vi.fn(async () => '') },
}))

const data = new Uint8Array([1, 2, 3])

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'recordings-'))
  vi.clearAllMocks()
})
afterEach(() => rmSync(folder, { recursive: true }))

test.each([
  'a/b.webm',
  '..\\b.webm',
  'a..webm',
  'a.mp4',
  '录屏.webm',
  ' ',
  `${'a'.repeat(116)}.webm`,
])('the name %o is refused', async (fileName) => {
  const answer = await saveScreenRecording({ fileName, data })
  expect(answer).toEqual({ success: false, error: '录屏文件名无效' })
})

test.each([
  ['the folder in effect', undefined, 'videos'],
  ['the folder in effect instead of a relative one', 'sub/folder', 'videos'],
  ['a folder of its own', 'chosen', 'chosen'],
])('a recording is saved into %s', async (_case, dir, expected) => {
  const recording = { fileName: 'lumor-screen-1.WEBM', data }
  const wanted = dir === 'chosen' ? ` ${join(folder, dir)} ` : dir
  const path = join(folder, expected, 'lumor-screen-1.WEBM')
  expect(await saveScreenRecording({ ...recording, dir: wanted })).toEqual({ success: true, path })
  expect(new Uint8Array(readFileSync(path))).toEqual(data)
})

test('a long recording comes in pieces, and is there when it is whole', async () => {
  const save = (bytes: number[], offset: number, total = 4) =>
    saveScreenRecording({ fileName: 'a.webm', data: new Uint8Array(bytes), offset, total })
  const answer = { success: true, path: join(folder, 'videos', 'a.webm') }
  expect(await save([1, 2], 0)).toEqual(answer)
  expect(existsSync(answer.path)).toBe(false)
  expect(await save([3, 4], 2)).toEqual(answer)
  expect([...readFileSync(answer.path)]).toEqual([1, 2, 3, 4])

  const error = '录屏文件超过 4GB 上限'
  expect(await save([1], 0, 4 * 1024 ** 3 + 1)).toEqual({ success: false, error })
})

test('of a recording that the client can no longer wait for, the beginning stays', async () => {
  await saveScreenRecording({ fileName: 'a.webm', data, total: 9 })
  keepUnfinishedRecordings()
  expect([...readFileSync(join(folder, 'videos', 'a.webm'))]).toEqual([1, 2, 3])
})

test('nothing is saved without bytes or without a folder to write into', async () => {
  const recording = { fileName: 'a.webm', data }
  writeFileSync(join(folder, 'file'), '')
  expect(await saveScreenRecording({ ...recording, data: new Uint8Array() })).toEqual({
    success: false,
    error: '录屏数据为空',
  })
  expect(await saveScreenRecording({ ...recording, dir: join(folder, 'file') })).toEqual({
    success: false,
    error: '保存到磁盘失败，请检查目录权限或空间',
  })
  expect(existsSync(join(folder, 'videos'))).toBe(false)
})

test('a voice recording that is still being written is waited for', async () => {
  const path = join(folder, 'voice.aac')
  setTimeout(() => writeFileSync(path, ''), 200)
  expect(await revealVoiceRecording(path)).toEqual({ success: true })
  expect(shell.showItemInFolder).toHaveBeenCalledWith(path)
})

test('instead of a missing voice recording its folder opens, and only a folder', async () => {
  writeFileSync(join(folder, 'program.exe'), '')
  const unreachable = { success: false, error: '录音文件不存在，保存目录也不可访问' }
  expect(
    await Promise.all([
      revealVoiceRecording(join(folder, 'voice.aac')),
      revealVoiceRecording(join(folder, 'gone', 'voice.aac')),
      revealVoiceRecording(join(folder, 'program.exe', 'voice.aac')),
    ]),
  ).toEqual([{ success: true }, unreachable, unreachable])
  expect(vi.mocked(shell.openPath).mock.calls).toEqual([[folder]])
})
