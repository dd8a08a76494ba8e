/*
 * Joins WebSockets at `/realtime` to the rooms in `world.media`. Each socket gets a seat: messages
 * from the client are carried out on it, and what the rooms tell its guest goes back as JSON. The
 * rooms also get their platform here, which checks signatures and takes note of departures.
 */
import type { Server } from 'node:http'
import { type WebSocket, WebSocketServer } from 'ws'
import { isUserSigValid, messagingAppId } from '../credentials'
import { loseMember } from '../rooms/rules'
import { loseViewer } from '../screen-shares/rules'
import type { World } from '../world'
import { farEnd, type Guest, obey } from './protocol'

/** The realtime service, on the platform's own port; answers how to close it. */
export function attachRealtime(server: Server, world: World) {
  const { media } = world
  const sockets = new WebSocketServer({ noServer: true })

  media.platform = {
    isSigned: ({ sdkAppId, userId, userSig }) =>
      sdkAppId === messagingAppId && isUserSigValid(userId, userSig),
    onOffline: ({ userId, roomId }) => loseMember(world, roomId, userId),
    onGone: ({ userId, strRoomId }) => loseViewer(world, strRoomId, userId),
  }

  server.on('upgrade', (request, stream, head) => {
    if (request.url === '/realtime') sockets.handleUpgrade(request, stream, head, serve)
  })

  function serve(line: WebSocket) {
    const guest = farEnd<Guest>((call) => {
      // A slow client misses frames, and nothing waits for it.
      const isLate = call[0] === 'shown' && line.bufferedAmount > 0
      // Only frames are dropped; other calls are sent even to a slow client, since they aren't
      // repeated.
      if (!isLate) line.send(JSON.stringify(call))
    })
    const seat = media.open(guest)
    line.on('message', (data) => obey(seat, `${data}`))
    // A closed socket isn't a departure yet: the seat is kept for a while.
    line.on('close', () => seat.lose())
  }

  return () => {
    for (const line of sockets.clients) line.terminate()
  }
}
