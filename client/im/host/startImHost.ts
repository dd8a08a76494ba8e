/*
 * Joins the IM session to the app bridge. Each dispatched request runs against one shared session
 * and is answered under its `requestId`, while the session's events leave through the same bridge.
 * The returned function stops the dispatch before it destroys the session, and without a bridge no
 * request is heard.
 */
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { extractImErrorCode, failureText, isNotGroupMemberError } from '@/client/core/im/errors'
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
      im?.respond({ requestId, error: answerTo(error) })
    }
  }

  const endDispatch = im?.onDispatch(answer)
  return () => {
    endDispatch?.()
    session.destroy().catch((error) => logError(logger, error, { action: 'destroyChat' }))
  }
}

/** Only a text crosses, by whose code the windows tell what to say. An empty one means success. */
function answerTo(error: unknown): string {
  const text = failureText(error) || 'IM 请求失败'
  const code = extractImErrorCode(error)
  // The code is added only if it can't be read from the text: 'refused' with 80004 becomes
  // 'refused (code: 80004)'.
  return !code || extractImErrorCode(text) === code ? text : `${text} (code: ${code})`
}

function logFailure(action: string, error: unknown): void {
  // A signal can come too late, after the group was left. That is only a debug note, yet the
  // caller still gets the error.
  if (action === ImAction.SEND_GROUP_CUSTOM && isNotGroupMemberError(error)) {
    logger.debug('群自定义信令发送跳过（已非群成员）', { action })
  } else {
    logError(logger, error, { action })
  }
}
