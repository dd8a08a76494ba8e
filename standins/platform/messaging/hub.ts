import type { Server } from 'node:http'
import { type RawData, type WebSocket, WebSocketServer } from 'ws'
import { isUserSigValid, messagingAppId } from '../session'
import type { World } from '../world'
import { Clients } from './Clients'
import { callsOf, deliver, Refusal } from './calls'
import { addMessage, conversationsOf } from './conversations'

interface Frame {
  id: number
  name: string
  sent?: unknown
}

interface SignIn {
  appId: number
  userID: string
  userSig: string
}

interface PlatformMessage {
  /** Either a user or a messaging group. */
  uid?: number
  group?: string
  from?: string
  text?: string
  /** In place of a text. */
  signal?: object
}

export type MessagingHub = ReturnType<typeof attachMessaging>

/** The messaging service, on the platform's own port. */
export function attachMessaging(server: Server, world: World) {
  const sockets = new WebSocketServer({ noServer: true })
  const clients = new Clients()
  let nextFailure: Refusal | null = null

  server.on('upgrade', (request, stream, head) => {
    if (request.url === '/messaging') sockets.handleUpgrade(request, stream, head, serve)
  })

  function serve(line: WebSocket) {
    let file: RawData | undefined
    line.on('message', (data, isBinary) => {
      if (isBinary) {
        file = data
        return
      }
      // A file came ahead of the call that sends it.
      const frame: Frame = JSON.parse(`${data}`, (key, value) =>
        key === 'file' ? { ...value, bytes: file } : value,
      )
      try {
        line.send(JSON.stringify({ id: frame.id, data: answer(line, frame) }))
      } catch (error) {
        const { code, message } = error as Refusal
        line.send(JSON.stringify({ id: frame.id, error: { code, message } }))
      }
    })
  }

  function answer(line: WebSocket, { name, sent }: Frame) {
    if (name === 'signIn') return signIn(line, sent as SignIn)
    const failure = nextFailure
    nextFailure = null
    if (failure) throw failure
    const userId = clients.userOf(line)
    if (!userId) throw new Error('not signed in')
    const calls = callsOf(world, clients, userId)
    return (calls[name as keyof typeof calls] as (sent: unknown) => unknown)(sent)
  }

  function signIn(line: WebSocket, { appId, userID, userSig }: SignIn) {
    if (appId !== messagingAppId || !isUserSigValid(userID, userSig)) {
      throw new Error('user signature is not valid')
    }
    clients.signIn(line, userID)
    // Whoever was away hears of what came meanwhile.
    clients.push([userID], 'CONVERSATION_LIST_UPDATED', (id) => conversationsOf(world, id))
  }

  return {
    /** Writes as the platform: signals into rooms and halls, notices to users. */
    post(message: PlatformMessage) {
      const { uid, group, text, signal, from = group ? 'administrator' : 't_9000002' } = message
      const content = signal
        ? { type: 'TIMCustomElem', payload: { data: JSON.stringify(signal) } }
        : { type: 'TIMTextElem', payload: { text } }
      const target = group
        ? { conversationType: 'GROUP' as const, to: group }
        : { conversationType: 'C2C' as const, to: `t_${uid}` }
      deliver(world, clients, addMessage(world, from, { ...target, ...content }))
    },

    kick: ({ uid, type }: { uid: number; type?: string }) => clients.kick(`t_${uid}`, type),

    /** Cuts a user's line; the client opens it again by itself. */
    disconnect: ({ uid }: { uid: number }) => clients.disconnect(`t_${uid}`),

    /** The next call of any client fails with this text. */
    failNext({ message, code = 0 }: { message: string; code?: number }) {
      nextFailure = new Refusal(code, message)
    },

    reset() {
      nextFailure = null
    },

    close() {
      for (const line of sockets.clients) line.terminate()
    },
  }
}
