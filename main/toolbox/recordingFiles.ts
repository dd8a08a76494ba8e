import { renameSync } from 'node:fs'
import { access, mkdir, rename, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, isAbsolute, join } from 'node:path'
import { shell } from 'electron'
import type { CommandResult } from '@/shared/ipc/AppIpc'
import type { SaveRecordingResult, ScreenRecording } from '@/shared/ipc/ScreenRecordIpc'
import { delay } from '@/shared/utils/delay'
import { errorText } from '@/shared/utils/errorText'
import { diskFailureText } from '../files/saveFile'
import { createMainLogger } from '../utils/mainLogger'
import { resolveToolboxDir } from './toolboxDirs'

const logger = createMainLogger('屏享录屏')
const mostBytes = 4 * 1024 ** 3
/** Where the recordings will be that are still coming in. */
const expected = new Set<string>()

export async function saveScreenRecording(
  recording: ScreenRecording,
): Promise<SaveRecordingResult> {
  const fileName = recording.fileName.trim()
  const { data, offset = 0, total = data.byteLength } = recording
  if (!isRecordingName(fileName)) return { success: false, error: '录屏文件名无效' }
  if (total === 0) return { success: false, error: '录屏数据为空' }
  if (total > mostBytes) return { success: false, error: '录屏文件超过 4GB 上限' }

  const dir = recording.dir?.trim() ?? ''
  const folder = isAbsolute(dir) ? dir : resolveToolboxDir('screenRecord')
  const path = join(folder, fileName)
  // Nobody finds the file before it's whole.
  const unfinished = `${path}.part`
  try {
    await mkdir(folder, { recursive: true })
    await writeFile(unfinished, data, { flag: offset ? 'a' : 'w' })
    expected.add(path)
    if (offset + data.byteLength < total) return { success: true, path }
    await rename(unfinished, path)
    expected.delete(path)
    const { size } = await stat(path)
    logger.info('录屏文件已保存', { path, size })
    return { success: true, path }
  } catch (error) {
    logger.warn('录屏保存失败', { path, error: errorText(error) })
    expected.delete(path)
    // A full disk needs the room.
    await rm(unfinished, { force: true }).catch(() => undefined)
    return { success: false, error: diskFailureText }
  }
}

/** A client that quits doesn't wait for ever; what has arrived by then plays by itself. */
export function keepUnfinishedRecordings(): void {
  for (const path of expected) {
    try {
      renameSync(`${path}.part`, path)
      logger.warn('录屏未完整保存，已保留已写入的部分', { path })
    } catch (error) {
      logger.warn('录屏保存失败', { path, error: errorText(error) })
    }
  }
  expected.clear()
}

const isRecordingName = (name: string) =>
  name.length <= 120 && /^[\w.-]+$/.test(name) && /\.webm$/i.test(name) && !name.includes('..')

export function revealScreenRecording(path: string): void {
  if (isAbsolute(path)) shell.showItemInFolder(path)
}

/** The engine may still be writing the file, so it gets a moment to appear. */
export async function revealVoiceRecording(path: string): Promise<CommandResult> {
  for (let attempt = 1; attempt <= 6; attempt += 1) {
    if (await exists(path)) {
      shell.showItemInFolder(path)
      return { success: true }
    }
    if (attempt < 6) await delay(120)
  }

  const folder = dirname(path)
  // Anything but a folder would be started as a program or a document.
  const isFolder = await stat(folder).then(
    (found) => found.isDirectory(),
    () => false,
  )
  if (!isFolder) return { success: false, error: '录音文件不存在，保存目录也不可访问' }
  const failure = await shell.openPath(folder)
  return failure ? { success: false, error: '无法打开录音所在目录' } : { success: true }
}

const exists = (path: string) =>
  access(path).then(
    () => true,
    () => false,
  )
