import { type ImEvent, type ImRequest, type ImResponse, imIpc } from '@/shared/ipc/ImIpc'
import { createRequestId } from '@/shared/utils/requestId'
import { createMainLogger } from '../utils/mainLogger'
import { livingWindow } from '../windows/openWindows'
import { broadcast, push } from './broadcast'
import { PendingAnswers } from './PendingAnswers'
import { hear, serve } from './serve'

/** A file may take minutes on a slow line: told too early of a failure, the user would send it twice. */
const limitOf = (action: string) => (/(Image|Video|Audio)$/.test(action) ? 300_000 : 30_000)
const notReady = 'ImHost 未就绪'

const logger = createMainLogger('IM')

/** Carries messaging requests from every page to the one page that holds the connection. */
export class ImHostRelay {
  readonly #pending = new PendingAnswers()
  #hostReady = false

  register(): void {
    serve(imIpc.request, (request) => this.#request(request))
    hear(imIpc.response, (response) => this.#answer(response))
    hear(imIpc.hostReady, () => {
      this.#hostReady = true
      logger.debug('ImHost 已就绪')
      this.broadcastEvent({ type: 'hostReady' })
    })
    hear(imIpc.emit, (event) => this.broadcastEvent(event))
  }

  /** The host's page is gone and can't say any more that everybody's login went with it. */
  resetHostReady(): void {
    if (!this.#hostReady) return
    this.#hostReady = false
    this.#pending.failAll(notReady)
    this.broadcastEvent({ type: 'connection', data: { status: 'offline' } })
  }

  /** For when nobody is left who reads messages. */
  logOut(): void {
    push(livingWindow('imHost'), imIpc.dispatch, { requestId: createRequestId(), action: 'logout' })
  }

  broadcastEvent(event: ImEvent): void {
    broadcast(imIpc.event, event)
  }

  #request(request: ImRequest): Promise<unknown> {
    // The host's answer would reach only one of the two.
    if (this.#pending.has(request.requestId)) throw new Error('IM 请求参数无效')
    if (!this.#hostReady || !push(livingWindow('imHost'), imIpc.dispatch, request)) {
      throw new Error(notReady)
    }
    return this.#pending.wait(request.requestId, limitOf(request.action), 'IM 请求超时')
  }

  #answer({ requestId, result, error }: ImResponse): void {
    if (error) this.#pending.fail(requestId, error)
    else this.#pending.complete(requestId, result)
  }
}

export const imHostRelay = new ImHostRelay()
