/*
 * Connects an instance with the others, either within the process or by WebSocket through the
 * platform. Both ways take a guest, who is told what happens, and resolve to a line whose seat
 * carries calls the other way. The exported service holds the way in use, and replacing it affects
 * only later connections.
 */
import { WebSocket } from 'ws'
import { buildSettings } from '@/shared/buildSettings'
import { MediaRooms, type Seat } from '../platform/realtime/MediaRooms'
import { farEnd, type Guest, obey } from '../platform/realtime/protocol'

export interface Line {
  seat: Seat
  close(): void
}

type Connect = (guest: Guest) => Promise<Line>

/** Instances of one process meet without a platform. */
export const inProcess =
  (rooms = new MediaRooms()): Connect =>
  async (guest) => {
    const seat = rooms.open(guest)
    return { seat, close: () => seat.lose() }
  }

export const throughPlatform: Connect = (guest) => {
  const address = new URL('/realtime', buildSettings.apiBase)
  address.protocol = 'ws:'
  const socket = new WebSocket(address)
  return new Promise((resolve, reject) => {
    // Rejects only before the socket has opened. Later the promise is settled, but the listener
    // still matters: Node throws an error event that nobody listens to.
    socket.on('error', () => reject(new Error(`无法连接实时音视频服务：${address.host}`)))
    socket.on('message', (data) => obey(guest, `${data}`))
    socket.on('open', () => {
      // Added only after opening, so a failed attempt rejects without also telling the guest that
      // the line was lost.
      socket.on('close', () => guest.lost())
      resolve({
        seat: farEnd<Seat>((call) => socket.send(JSON.stringify(call))),
        close: () => {
          // The listeners go first, or the guest would be told of a loss when the line is closed
          // on purpose.
          socket.removeAllListeners('close').removeAllListeners('message')
          socket.close()
        },
      })
    })
  })
}

/** Where the instances of this process meet others. */
export const service = { connect: inProcess() }
