import { mkdir, rename, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { randomHex } from '@/shared/utils/requestId'
import { createMainLogger } from '../utils/mainLogger'

const logger = createMainLogger('应用')

export const diskFailureText = '保存到磁盘失败，请检查目录权限或空间'

/** Writes a file whole or not at all; its failure can be shown to the user. */
export async function saveFile(path: string, data: Uint8Array): Promise<void> {
  // Two pictures of one second have one name.
  const unfinished = `${path}.${randomHex()}.part`
  try {
    await mkdir(dirname(path), { recursive: true })
    await writeFile(unfinished, data)
    await rename(unfinished, path)
  } catch (error) {
    logger.warn('文件保存失败', { path, error })
    // A full disk needs the room.
    await rm(unfinished, { force: true }).catch(() => undefined)
    throw new Error(diskFailureText)
  }
}
