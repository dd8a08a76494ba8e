/*
 * Declares the channels of an update: a check answered with an `UpdateCheckResult`, a download
 * request that answers with nothing, and a pushed event from which pages learn status and
 * progress.
 */
import { event, request } from './channel'

export interface UpdateCheckResult {
  hasUpdate: boolean
  currentVersion: string
  remoteVersion?: string
  releaseNotes?: string
  publishedAt?: string
  mandatory?: boolean
  skipped: boolean
  downloadUrl?: string
  error?: string
}

export interface UpdateProgress {
  status: 'checking' | 'downloading' | 'installing' | 'completed' | 'error'
  message: string
  progress: number
  version?: string
  error?: string
}

export const updateIpc = {
  check: request<UpdateCheckResult>()('update:check'),
  download: request()('update:download'),
  progress: event<UpdateProgress>('update:progress'),
}
