/*
 * Carries the messaging protocol over WebSockets: each text frame is one call, answered under the
 * same id with either data or an error. A line has to sign in first, which ties it to a user;
 * later calls are looked up by name among that user's operations. Failures and login manners are
 * read from the world at call time, so they can be changed while lines are open.
 */
import type { Server } from 'node:http'
import { type RawData, type WebSocket, WebSocketServer } from 'ws'
import { isUserSigValid, messagingAppId } from '../credentials'
import type { World } from '../world'
import { tellConversations } from './delivery'
import { operationsOf } from './operations'

interface Frame {
  id: number
  name: string
  sent?: unknown
}

interface SignIn {
  appId: number
  userID: string
  userSig: string
  /** The client has only lost its line. */
  isBack: boolean
}

/** The messaging service, on the platform's own port; answers how to close it. */
export function attachMessaging(server: Server, world: World) {
  const { clients } = world
  const sockets = new WebSocketServer({ noServer: true })

  server.on('upgrade', (request, stream, head) => {
    if (request.url === '/messaging') sockets.handleUpgrade(request, stream, head, serve)
  })

  function serve(line: WebSocket) {
    // One slot for each line: a binary frame fills it, and the reviver below puts those bytes into
    // whatever stands under the key "file" in a later text frame. The binary frame must therefore
    // arrive before its call.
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
        const { code, message } = error as Error & { code?: number }
        line.send(JSON.stringify({ id: frame.id, error: { code, message } }))
      }
    })
  }

  function answer(line: WebSocket, { name, sent }: Frame) {
    if (name === 'signIn') return signIn(line, sent as SignIn)
    const failure = world.messagingFailure
    // Cleared before it is thrown, so it hits a single call. A sign-in returns earlier and neither
    // meets the failure nor uses it up.
    world.messagingFailure = null
    if (failure) throw failure
    const userId = clients.userOf(line)
    if (!userId) throw new Error('not signed in')
    const operations = operationsOf(world, userId)
    return (operations[name as keyof typeof operations] as (sent: unknown) => unknown)(sent)
  }

  function signIn(line: WebSocket, { appId, userID, userSig, isBack }: SignIn) {
    if (appId !== messagingAppId || !isUserSigValid(userID, userSig)) {
      throw new Error('user signature is not valid')
    }
    const missed = clients.signIn(line, userID).flat()
    // Whoever was away hears of what came meanwhile.
    tellConversations(world, [userID])
    const { tellsMissed, readyAfter } = world.messagingManners
    if (isBack && missed.length && tellsMissed) {
      // Waits for a microtask so that the answer to the sign-in is sent before the missed messages
      // are pushed.
      queueMicrotask(() => clients.push([userID], 'MESSAGE_RECEIVED', () => missed))
    }
    return { readyAfter }
  }

  return () => {
    for (const line of sockets.clients) line.terminate()
  }
}
