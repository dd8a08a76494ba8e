import { z } from 'zod'
import { event, oneWay, request, sync } from './channel'

export interface BootstrapInfo {
  userDataPath: string
  windowRole: string
  buildInfo: { version: string; platform: string; arch: string }
}

export interface CommandResult {
  success: boolean
  error?: string
}

export type SaveRemoteImageResult =
  | { success: true; filePath: string }
  | { success: false; canceled: true }
  | { success: false; error: string }

export type ReadRemoteBytesResult =
  { success: true; bytes: Uint8Array } | { success: false; error: string }

export interface QuitCleanupRequest {
  requestId: string
  /** Only the main window goes; the user may still write and read messages in another. */
  keepsMessaging?: boolean
}

const invalid = (error: string) => ({ answer: { success: false, error } })

const cleanupAnswer = z.object({
  requestId: z.string(),
  ok: z.boolean(),
  error: z.string().optional().catch(undefined),
})

export type QuitCleanupAnswer = z.infer<typeof cleanupAnswer>

export const appIpc = {
  bootstrap: sync<BootstrapInfo>('app:bootstrap'),
  openExternal: request<boolean>()('app:open-external', { payload: z.unknown() }),
  saveRemoteImage: request<SaveRemoteImageResult>()('app:save-remote-image', {
    payload: z.object({ url: z.string(), filename: z.string().optional() }),
    refusal: invalid('保存图片参数无效'),
  }),
  copyRemoteImage: request<CommandResult>()('app:copy-remote-image', {
    payload: z.object({ url: z.string() }),
    refusal: invalid('复制图片参数无效'),
  }),
  readRemoteBytes: request<ReadRemoteBytesResult>()('app:read-remote-bytes', {
    payload: z.object({ url: z.string() }),
    refusal: invalid('读取资源参数无效'),
  }),
  /** Whether the page has messages or files on their way. */
  sending: oneWay('app:sending', { from: ['main', 'message'], payload: z.boolean() }),
  beforeQuitCleanup: event<QuitCleanupRequest>('app:before-quit-cleanup'),
  beforeQuitCleanupDone: oneWay('app:before-quit-cleanup-done', {
    from: ['main'],
    payload: cleanupAnswer,
  }),
}
