import type { UpdateCheckResult } from '@/shared/ipc/UpdateIpc'
import type { UpdateCheckPhase } from '../../update/useUpdateCheck'

interface UpdateState {
  phase: UpdateCheckPhase
  result?: UpdateCheckResult
  errorMessage?: string
  /** Percent, once the download has told it. */
  progress?: number
  isMac?: boolean
}

/** What the update row says at each moment. */
export const updateTexts = (state: UpdateState) => ({
  title: state.result?.hasUpdate ? newVersionText(state.result) : '客户端更新',
  status: statusText(state),
  action: actionText(state),
})

const newVersionText = ({ remoteVersion }: UpdateCheckResult) => `发现新版本 ${remoteVersion}`

function statusText({ phase, result, errorMessage }: UpdateState): string {
  if (phase === 'checking') return '正在检查更新…'
  if (phase === 'skipped') return '开发环境已跳过更新检查'
  if (errorMessage) return errorMessage
  if (phase === 'downloading') return '正在下载更新…'
  if (result?.hasUpdate) return newVersionText(result)
  return phase === 'idle' && result ? '当前已是最新版本' : '检查是否有新的客户端版本'
}

function actionText({ phase, result, progress, isMac }: UpdateState): string {
  if (phase === 'checking') return '检查中…'
  if (phase === 'downloading') {
    return progress === undefined ? '下载中…' : `下载中 ${Math.round(progress)}%`
  }
  if (phase === 'error') return '重试'
  if (!result?.hasUpdate) return '检查更新'
  return isMac ? '前往下载' : '下载更新'
}
