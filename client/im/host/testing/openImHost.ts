/*
 * Puts a fake bridge around a real IM host, so that tests can play the windows that use it. `ask`
 * emits a dispatch and polls the recorded responses for its ID; events are read from the recorded
 * calls. `openImPage` goes further and connects a page's bridge to such a host in both directions.
 */
import { afterAll, onTestFinished, vi } from 'vitest'
import { WebSocket } from 'ws'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import type { ImCredential } from '@/client/core/im/vocabulary'
import { callAs } from '@/standins/platform/callAs'
import type { Platform } from '@/standins/platform/server'
import { startImHost } from '../startImHost'

vi.stubGlobal('WebSocket', WebSocket)

/** An IM host with its desktop process: what it answers and tells is kept. */
export function openImHost(atEnd: (stop: () => void) => void = onTestFinished) {
  // The host looks up its bridge once, while it starts. A page's own bridge can therefore be put
  // back right after, and both work side by side.
  const page = globalThis.window?.AppBridge
  const bridge = installFakeAppBridge({ role: 'imHost' })
  atEnd(startImHost())
  if (page) window.AppBridge = page
  let lastId = 0
  const answersTo = (id: string) =>
    bridge.im.respond.mock.calls.flat().filter(({ requestId }) => requestId === id)

  return {
    bridge,
    answersTo,
    // IDs count up from 1 for each host. An error text is thrown as an `Error`, as it would reach
    // a caller.
    async ask<Answer>(action: string, payload?: unknown): Promise<Answer> {
      const requestId = `${++lastId}`
      bridge.emit('im', 'onDispatch', { requestId, action, payload })
      const [answer] = await vi.waitUntil(
        () => {
          const answers = answersTo(requestId)
          return answers.length > 0 && answers
        },
        { interval: 5 },
      )
      if (answer?.error) throw new Error(answer.error)
      return answer?.result as Answer
    },
    /** The data of every event of a type so far. */
    told: <Data = unknown>(type: string) =>
      bridge.im.emitEvent.mock.calls
        .flat()
        .filter((event) => event.type === type)
        .map((event) => event.data as Data),
  }
}

export const imLoginOf = (platform: Platform, uid: number): Promise<ImCredential> =>
  callAs(platform, uid, '/chat/userSig')

/** Somebody else's client. */
export async function openImClient(platform: Platform, uid: number) {
  const host = openImHost()
  await host.ask('login', await imLoginOf(platform, uid))
  return host
}

/** For a whole test file: its page has a bridge whose requests an IM host answers. */
export function openImPage(): void {
  // The host must outlive single tests, so it is stopped after the whole file.
  const host = openImHost(afterAll)
  const page = installFakeAppBridge({
    im: {
      request: (action, payload) =>
        host.ask(action, payload).catch((error) => {
          // Wraps the failure in the words that Electron puts around an error from `invoke`.
          throw new Error(`Error invoking remote method 'im:request': ${error}`)
        }),
    },
  })
  host.bridge.im.emitEvent.mockImplementation(async (event) => page.emit('im', 'onEvent', event))
}
