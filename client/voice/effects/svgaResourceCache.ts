import { createLogger } from '@/client/core/log/logger'
import { fetchRemoteBytes } from '@/client/im/media/remoteBytes'

const MOST_FILES = 20
const MOST_BYTES = 48 * 1024 * 1024

const logger = createLogger('SVGA资源缓存')
/** The one used last stands last. */
const files = new Map<string, Blob>()
const downloads = new Map<string, Promise<Blob>>()

/** The file of an animation, downloaded once however many ask for it. */
export async function getSvgaBytes(url: string): Promise<{ file: Blob; fromCache: boolean }> {
  const known = files.get(url)
  if (known) keep(url, known)
  const waitedFor = known ?? downloads.get(url)
  if (waitedFor) return { file: await waitedFor, fromCache: true }

  const download = fetchRemoteBytes(url).then((bytes) => keep(url, new Blob([bytes])))
  downloads.set(url, download)
  try {
    return { file: await download, fromCache: false }
  } finally {
    // After the cache was cleared, a newer download may stand here.
    if (downloads.get(url) === download) downloads.delete(url)
  }
}

/** An address that a player can read; whoever asks for it revokes it. */
export async function createSvgaPlayUrl(url: string) {
  const { file, fromCache } = await getSvgaBytes(url)
  const playUrl = URL.createObjectURL(file)
  return {
    playUrl,
    fromCache,
    byteLength: file.size,
    revoke: () => URL.revokeObjectURL(playUrl),
  }
}

/** Fetches an animation that will soon be played. */
export function prefetchSvga(url: string): void {
  getSvgaBytes(url).catch((error) => logger.debug('SVGA 预取失败', { url, error: String(error) }))
}

export function clearSvgaCache(): void {
  files.clear()
  downloads.clear()
}

/** The files used longest ago make room, but never the one just used, however large it is. */
function keep(url: string, file: Blob): Blob {
  files.delete(url)
  files.set(url, file)
  let bytes = [...files.values()].reduce((sum, { size }) => sum + size, 0)
  for (const [oldest, { size }] of files) {
    if (oldest === url || (files.size <= MOST_FILES && bytes <= MOST_BYTES)) break
    files.delete(oldest)
    bytes -= size
  }
  return file
}
