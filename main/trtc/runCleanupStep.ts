import { errorText } from '@/shared/utils/errorText'
import { createMainLogger } from '../utils/mainLogger'

const logger = createMainLogger('TRTC')

/** One call of a clean-up; whatever it throws, the next one follows. */
export function runCleanupStep(step: string, call: () => unknown): void {
  try {
    call()
  } catch (error) {
    logger.warn('TRTC 清理步骤失败', { step, error: errorText(error) })
  }
}
