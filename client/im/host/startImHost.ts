import { getAppBridge } from '@/client/core/bridge/appBridge'
import { failureText, isNotGroupMemberError } from '@/client/core/im/errors'
import { ImAction } from '@/client/core/im/vocabulary'
import { createLogger, logError } from '@/client/core/log/logger'
import type { ImRequest } from '@/shared/ipc/ImIpc'
import { HostSession } from './HostSession'
import { dispatchImAction } from './handlers'

const logger = createLogger('IM')

/** Performs what other windows ask; answers the function that ends it. */
export function startImHost(): () => void {
  const im = getAppBridge()?.im
  const session = new HostSession((type, data) => im?.emitEvent({ type, data }))

  async function answer(request: ImRequest): Promise<void> {
    const { requestId, action } = request
    try {
      im?.respond({ requestId, result: await dispatchImAction(session, request) })
    } catch (error) {
      logFailure(action, error)
      // An empty text would count as success.
      im?.respond({ requestId, error: failureText(error) || 'IM 请求失败' })
    }
  }

  const endDispatch = im?.onDispatch(answer)
  return () => {
    endDispatch?.()
    session.destroy().catch((error) => logError(logger, error, { action: 'destroyChat' }))
  }
}

function logFailure(action: string, error: unknown): void {
  if (action === ImAction.SEND_GROUP_CUSTOM && isNotGroupMemberError(error)) {
    logger.debug('群自定义信令发送跳过（已非群成员）', { action })
  } else {
    logError(logger, error, { action })
  }
}
