import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { basename, join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { BrowserWindow, DownloadItem, Event, WebContents } from 'electron'
import type { UpdatePackage } from './manifest'

/** Downloads through the window's session and answers the file, once its digest is right. */
export async function downloadPackage(
  { url, sha512 }: UpdatePackage,
  folder: string,
  window: BrowserWindow,
  onProgress: (fraction: number) => void,
): Promise<string> {
  const path = join(folder, basename(new URL(url).pathname))
  const { webContents } = window
  await new Promise<void>((resolve, reject) => {
    const follow = (_event: Event, item: DownloadItem, asking: WebContents) => {
      // Any page may begin a download of its own meanwhile.
      if (asking !== webContents) return
      webContents.session.off('will-download', follow)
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
    }
    webContents.session.on('will-download', follow)
    webContents.downloadURL(url)
  })

  const hash = createHash('sha512')
  await pipeline(createReadStream(path), hash)
  if (hash.digest('base64') !== sha512) throw new Error('更新包 sha512 校验失败')
  return path
}

/** A server may keep the size to itself. */
const fractionOf = (item: DownloadItem) =>
  item.getTotalBytes() > 0 ? item.getReceivedBytes() / item.getTotalBytes() : 0
