/*
 * Downloads files over HTTP to save them, to put them on the clipboard as a picture or to hand
 * their bytes to the caller. The three exported functions take the same path: the address is
 * checked, `download` fetches the whole body into memory, and the result is used. Errors thrown on
 * the way become an answer with `success: false`, so callers look at the answer and need not
 * catch.
 */
import { dialog, nativeImage, net } from 'electron'
import type {
  CommandResult,
  ReadRemoteBytesResult,
  SaveRemoteImageResult,
} from '@/shared/ipc/AppIpc'
import { errorText } from '@/shared/utils/errorText'
import {
  cleanFilename,
  imageExtension,
  imageExtensionOfType,
  imageExtensions,
  replaceExtension,
} from '@/shared/utils/imageFilename'
import { copyPng } from '../utils/copyPng'
import { saveFile } from './saveFile'

/**
 * 33,554,432 bytes, for `readRemoteBytes` alone; saving and copying set no limit.
 */
const mostBytesRead = 32 * 1024 * 1024

/**
 * The dialog wants extensions without their dot.
 */
const imageFilter = { name: '图片', extensions: imageExtensions.map((one) => one.slice(1)) }
const everyFile = { name: '所有文件', extensions: ['*'] }

/** Asks the user where to keep a picture of the platform. */
export function saveRemoteImageWithDialog(image: {
  url: string
  filename?: string
}): Promise<SaveRemoteImageResult> {
  return withFailureAnswer(async () => {
    const address = httpAddress(image.url, '图片地址无效')
    // Comes before the dialog because the suggested name may need the content type; a failed
    // download therefore asks the user nothing.
    const { bytes, contentType } = await download(address)
    const defaultPath = suggestedName(address, contentType, image.filename)
    const choice = await dialog.showSaveDialog({
      title: '保存图片',
      defaultPath,
      filters: [imageFilter, everyFile],
    })
    // A cancelled dialog is told apart from a failure by `canceled`, without an error text.
    if (choice.canceled || !choice.filePath) return { success: false, canceled: true }
    await saveFile(choice.filePath, bytes)
    return { success: true, filePath: choice.filePath }
  })
}

export function copyRemoteImage({ url }: { url: string }): Promise<CommandResult> {
  return withFailureAnswer(async () => {
    const { bytes } = await download(httpAddress(url, '图片地址无效'))
    const image = nativeImage.createFromBuffer(bytes)
    // Electron gives an empty image for bytes that it can't decode and doesn't throw.
    if (image.isEmpty()) throw new Error('图片格式暂不支持复制')
    await copyPng(image.toPNG())
    return { success: true }
  })
}

export function readRemoteBytes({ url }: { url: string }): Promise<ReadRemoteBytesResult> {
  return withFailureAnswer(async () => {
    const { bytes } = await download(httpAddress(url, '资源地址无效'), mostBytesRead)
    // Copies the bytes, as a small Buffer may be a view into a larger shared pool; the copy's
    // buffer holds these bytes alone.
    return { success: true, bytes: new Uint8Array(bytes) }
  })
}

async function withFailureAnswer<Answer>(
  work: () => Promise<Answer>,
): Promise<Answer | { success: false; error: string }> {
  try {
    // Without `await` a rejection would pass by the catch.
    return await work()
  } catch (error) {
    return { success: false, error: errorText(error) }
  }
}

function httpAddress(text: string, invalid: string): URL {
  // `URL.parse` returns null for text that is no full address, where the constructor would throw.
  const address = URL.parse(text.trim())
  if (!address || !['http:', 'https:'].includes(address.protocol)) throw new Error(invalid)
  return address
}

async function download(address: URL, mostBytes = Number.POSITIVE_INFINITY) {
  const response = await net.fetch(address.href).catch(failUnreached)
  if (!response.ok) throw new Error(`资源下载失败：${response.status}`)
  // A connection can also break after the headers, so the body has its own catch. The errors for
  // status and size are thrown outside both catches and keep their texts.
  const bytes = await readBody(response, mostBytes).catch(failUnreached)
  if (bytes.length > mostBytes) throw new Error('资源过大')
  return { bytes, contentType: response.headers.get('content-type') ?? '' }
}

/** Stops as soon as there is more than allowed. */
async function readBody({ body }: Response, mostBytes: number): Promise<Buffer> {
  const chunks: Uint8Array[] = []
  let length = 0
  for await (const chunk of body ?? []) {
    chunks.push(chunk)
    length += chunk.length
    // The chunk that passes the limit is already kept, so the result is longer than allowed and
    // `download` can tell. Leaving the loop also cancels the rest of the stream.
    if (length > mostBytes) break
  }
  return Buffer.concat(chunks)
}

function failUnreached(cause: unknown): never {
  throw new Error('资源下载失败：网络异常', { cause })
}

function suggestedName(address: URL, contentType: string, given?: string): string {
  // A path that ends in a slash has an empty last segment, and the current time makes up a name.
  const segment = address.pathname.split('/').at(-1)
  const name = cleanFilename(given ?? (segment || `image-${Date.now()}`))
  if (!name) throw new Error('图片文件名无效')
  // For '/a/photo.webp' and the given name '我的:图片.png' the path decides on '.webp', and the
  // cleaned name becomes '我的-图片.webp'.
  const extension = imageExtension(address.pathname) ?? imageExtensionOfType(contentType)
  return name.toLowerCase().endsWith(extension) ? name : replaceExtension(name, extension)
}
