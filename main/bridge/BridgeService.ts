/*
 * Answers calls from web pages, partly from the token store and partly by asking the main window.
 * A forwarded call gets a request id and a pending promise, is pushed to the main window, and ends
 * when `settle` brings the reply with that id, when the push fails or when time runs out. Opening
 * a chat and forwarding need a signed-in user; `isLogin` and `sessionExpired` don't.
 */
import { z } from 'zod'
import {
  type BridgeDispatch,
  type BridgeResponse,
  bridgeIpc,
  type WebPageInvocation,
} from '@/shared/ipc/BridgeIpc'
import { errorText } from '@/shared/utils/errorText'
import { toImUserId } from '@/shared/utils/imUserId'
import { isRecord } from '@/shared/utils/isRecord'
import { randomHex } from '@/shared/utils/requestId'
import { appWindows } from '../AppWindows'
import { authTokenStore } from '../auth/AuthTokenStore'
import { push } from '../ipc/broadcast'
import { PendingAnswers } from '../ipc/PendingAnswers'
import { createMainLogger } from '../utils/mainLogger'
import { livingWindow } from '../windows/openWindows'

/**
 * In milliseconds, for the main window's reply.
 */
const limit = 8000

const logger = createMainLogger('Bridge')

/**
 * An unknown key fails the whole check. Trimming comes before the length, so a nickname of blanks
 * has length 0 and fails too.
 */
const privateChat = z.strictObject({
  uid: z.int().positive(),
  nickname: z.string().trim().min(1).max(64).optional(),
  avatar: z.string().trim().max(512).optional(),
})

/** Answers the platform's own web pages; what only the main window's page knows is asked there. */
export class BridgeService {
  readonly #pending = new PendingAnswers()

  async answer({ method, params }: WebPageInvocation): Promise<unknown> {
    switch (method) {
      case 'isLogin': {
        const token = authTokenStore.getToken()
        return token ? { logged: true, token } : { logged: false }
      }
      case 'sessionExpired':
        return { handled: this.#tellSessionExpired() }
      case 'openPrivateChat':
        return this.#openPrivateChat(params)
      case 'getUserInfo': {
        const user = await this.#forwardBridgeToMain(method)
        // A reply that is no record adds nothing. The token comes last, so it wins over one in the
        // reply, and it's read after the wait: a sign-out in between gives ''.
        return { ...(isRecord(user) && user), token: authTokenStore.getToken() ?? '' }
      }
      case 'isRealNameVerified':
        return this.#forwardBridgeToMain(method)
    }
  }

  /** The main window's answer to a forwarded request; one that comes too late finds nobody. */
  settle({ requestId, ok, data, error }: BridgeResponse): void {
    if (ok) this.#pending.complete(requestId, data)
    else this.#pending.fail(requestId, error ?? `主窗口处理失败: ${requestId}`)
  }

  #tellSessionExpired(): boolean {
    const told = push(livingWindow('main'), bridgeIpc.sessionExpired)
    if (told) logger.info('H5 通知 token 失效，已推送主窗执行重新登录')
    return told
  }

  /**
   * A call without params is checked as {} and fails for want of a uid.
   */
  #openPrivateChat(params: unknown = {}): { opened: true } {
    requireSession()
    const checked = privateChat.safeParse(params)
    if (!checked.success) throw new Error('openPrivateChat 参数无效：需要正整数 uid')
    const { uid, nickname, avatar } = checked.data
    // The avatar is kept only with http or https in front; 'javascript:alert(1)' becomes undefined
    // and the chat opens without it.
    appWindows.openMessageWindow({
      kind: 'user',
      uid,
      im_user_id: toImUserId(uid),
      name: nickname,
      avatar: avatar && /^https?:\/\//i.test(avatar) ? avatar : undefined,
    })
    logger.info('桥已打开私聊消息窗', { uid })
    return { opened: true }
  }

  #forwardBridgeToMain(method: BridgeDispatch['method']): Promise<unknown> {
    requireSession()
    const requestId = `bridge_${Date.now()}_${randomHex()}`
    // The entry must exist before the push, since the failures below end the request through its
    // id.
    const answer = this.#pending.wait(requestId, limit, `主窗口响应超时: ${method}`)
    try {
      if (push(livingWindow('main'), bridgeIpc.dispatch, { requestId, method })) {
        logger.debug('桥请求已转发主窗', { requestId, method })
      } else {
        // Without a main window to take the request, the page hears so at once and not after 8
        // seconds.
        this.#pending.fail(requestId, '主窗口未就绪，无法获取用户信息')
      }
    } catch (error) {
      // A push that throws rejects the same promise, so the entry doesn't wait for its time limit.
      this.#pending.fail(requestId, errorText(error, '桥请求转发失败'))
    }
    return answer
  }
}

function requireSession(): void {
  if (!authTokenStore.getToken()) throw new Error('用户未登录')
}

export const bridgeService = new BridgeService()
