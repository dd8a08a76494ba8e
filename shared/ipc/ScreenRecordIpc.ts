import { z } from 'zod'
import { request } from './channel'

const rules = { from: ['main'], denied: '录屏 IPC 仅允许主窗口调用' } as const
const notARecord = '录屏 IPC 参数无效'
const notSavable = '录屏保存参数无效'
const notLocatable = '录屏定位参数无效'

export type SaveRecordingResult =
  { success: true; path: string } | { success: false; error: string }

export type ScreenRecording = z.infer<typeof recording>
const recording = z.object(
  {
    fileName: z.string(notSavable),
    data: z.instanceof(Uint8Array, { error: notSavable }),
    dir: z.string().optional().catch(undefined),
    /** Of a long recording comes one piece at a time, in their order: where it begins, of how much. */
    offset: z.number(notSavable).optional(),
    total: z.number(notSavable).optional(),
  },
  notARecord,
)

export const screenRecordIpc = {
  getDirectory: request<{ path: string }>()('screen-record:get-directory', rules),
  save: request<SaveRecordingResult>()('screen-record:save', {
    ...rules,
    payload: recording,
  }),
  reveal: request<{ success: true }>()('screen-record:reveal', {
    ...rules,
    payload: z.object({ path: z.string(notLocatable).min(1, notLocatable) }, notARecord),
  }),
}
