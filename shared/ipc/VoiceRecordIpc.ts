/*
 * Channels for starting, stopping, querying and locating a voice recording, with an event that
 * pushes the same status record `getStatus` answers with.
 */
import { z } from 'zod'
import type { CommandResult } from './AppIpc'
import { event, request } from './channel'

export interface VoiceRecordStatus {
  recording: boolean
  startedAt?: number
  filePath?: string
  error?: string
}

/**
 * Spread into `reveal` too, which adds a payload check. The denial is a plain text, so a call from
 * another window is rejected.
 */
const rules = { from: ['main'], denied: '录音 IPC 仅允许主窗口调用' } as const

export const voiceRecordIpc = {
  start: request<CommandResult & { filePath?: string }>()('voice-record:start', rules),
  stop: request<{ success: true; filePath?: string }>()('voice-record:stop', rules),
  getStatus: request<VoiceRecordStatus>()('voice-record:get-status', rules),
  reveal: request<CommandResult>()('voice-record:reveal', {
    ...rules,
    payload: z.strictObject({ path: z.string().min(1) }),
    refusal: '录音定位参数无效',
  }),
  status: event<VoiceRecordStatus>('voice-record:on-status'),
}
