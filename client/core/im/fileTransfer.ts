/*
 * Copies a File into a plain record of name, type and bytes and builds a File from such a record
 * again. The validators are separate: fileToImTransfer doesn't run them, and they throw an Error
 * whose message is written for the user.
 */
import type { ImFileTransfer } from './vocabulary'

const megabyte = 1024 * 1024

export async function fileToImTransfer(file: File): Promise<ImFileTransfer> {
  return { name: file.name, type: file.type, bytes: new Uint8Array(await file.arrayBuffer()) }
}

export function imTransferToFile({ name, type, bytes }: ImFileTransfer): File {
  return new File([bytes], name, { type })
}

export function validateImImageFile(file: File): void {
  if (!file.type.startsWith('image/')) throw new Error('只能发送图片文件')
  if (file.size === 0) throw new Error('图片文件无效')
  // The limit itself is allowed: 10485760 bytes pass, one more throws.
  if (file.size > 10 * megabyte) throw new Error('图片不能超过 10MB')
}

export function validateImVideoFile(file: File): void {
  if (!file.type.startsWith('video/')) throw new Error('只能发送视频文件')
  if (file.size === 0) throw new Error('视频文件无效')
  if (file.size > 20 * megabyte) throw new Error('视频不能超过 20MB')
}

export function validateImAudioFile(file: File): void {
  if (!file.type.startsWith('audio/')) throw new Error('只能发送音频文件')
  if (file.size === 0) throw new Error('语音文件无效')
  if (file.size > 20 * megabyte) throw new Error('语音不能超过 20MB')
}
