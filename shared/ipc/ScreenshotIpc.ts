import { z } from 'zod'
import { event, request } from './channel'

export type ScreenshotOutcome =
  | { canceled: true; error?: string }
  | { canceled: false; action: string; dataURL: string; filePath?: string }

export type ScreenshotDone = { requestId: string } & ScreenshotOutcome

export interface ScreenshotSaved {
  success: boolean
  filePath?: string
  error?: string
}

export const screenshotIpc = {
  start: request<{ accepted: boolean; error?: string }>()('screenshot:start', {
    from: ['main', 'message'],
    denied: '截图 IPC 仅允许聊天窗口调用',
    payload: z.strictObject({
      requestId: z.string().min(1).max(120),
      mode: z.enum(['region', 'fullscreen']).optional(),
      hideWindow: z.boolean().optional(),
    }),
    refusal: '截图参数无效',
  }),
  done: event<ScreenshotDone>('screenshot:done'),
  fullscreenDone: event<ScreenshotSaved>('screenshot:fullscreen-done'),
}
