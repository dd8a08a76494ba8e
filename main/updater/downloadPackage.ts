import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { mkdtemp } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { app, type BrowserWindow, type DownloadItem } from 'electron'
import type { UpdatePackage } from './manifest'

/** Downloads through the window's session and answers the file, once its digest is right. */
export async function downloadPackage(
  { url, sha512 }: UpdatePackage,
  window: BrowserWindow,
  onProgress: (fraction: number) => void,
): Promise<string> {
  const folder = await mkdtemp(join(app.getPath('temp'), 'lumora-update-'))
  const path = join(folder, basename(new URL(url).pathname))
  await new Promise<void>((resolve, reject) => {
    window.webContents.session.once('will-download', (_event, item) => {
      item.setSavePath(path)
      item.on('updated', (_updated, state) => {
        // It could be resumed, so the framework would never tell of its end.
        if (state === 'interrupted') item.cancel()
        else onProgress(fractionOf(item))
      })
      item.once('done', (_done, state) => {
        if (state === 'completed') resolve()
        else reject(new Error('更新包下载失败'))
      })
    })
    window.webContents.downloadURL(url)
  })

  const hash = createHash('sha512')
  await pipeline(createReadStream(path), hash)
  if (hash.digest('base64') !== sha512) throw new Error('更新包 sha512 校验失败')
  return path
}

/** A server may keep the size to itself. */
const fractionOf = (item: DownloadItem) =>
  item.getTotalBytes() > 0 ? item.getReceivedBytes() / item.getTotalBytes() : 0
