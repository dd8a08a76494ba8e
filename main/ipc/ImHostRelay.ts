import { type ImEvent, type ImRequest, type ImResponse, imIpc } from '@/shared/ipc/ImIpc'
import { createMainLogger } from '../utils/mainLogger'
import { livingWindow } from '../windows/openWindows'
import { broadcast, push } from './broadcast'
import { PendingAnswers } from './PendingAnswers'
import { hear, serve } from './serve'

const limit = 30_000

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
    })
    hear(imIpc.emit, (event) => this.broadcastEvent(event))
  }

  /** The page of a new host window has yet to say that it takes requests. */
  resetHostReady(): void {
    this.#hostReady = false
  }

  broadcastEvent(event: ImEvent): void {
    broadcast(imIpc.event, event)
  }

  #request(request: ImRequest): Promise<unknown> {
    if (!this.#hostReady || !push(livingWindow('imHost'), imIpc.dispatch, request)) {
      throw new Error('ImHost 未就绪')
    }
    return this.#pending.wait(request.requestId, limit, 'IM 请求超时')
  }

  #answer({ requestId, result, error }: ImResponse): void {
    if (error) this.#pending.fail(requestId, error)
    else this.#pending.complete(requestId, result)
  }
}

export const imHostRelay = new ImHostRelay()
