import type { Surroundings } from '../../trtc-sdk/surroundings'

export interface Streams {
  audio: boolean
  camera: boolean
  screen: boolean
}

/** What an instance of the SDK says when it enters, and again after a lost connection. */
export interface Entry {
  sdkAppId: number
  userId: string
  userSig: string
  /** 0 when the room has a text id. */
  roomId: number
  strRoomId: string
  role: number
  /** Tells an instance that comes back from another client of the same user. */
  instance: string
  streams: Streams
  /** Who is watched: user ids with the type of the stream. */
  watched: string[]
}

/** What changes during a stay. */
export type EntryChange = Partial<Pick<Entry, 'role' | 'streams' | 'watched'>>

export const watchKey = (userId: string, streamType: number) => `${userId} ${streamType}`

/** One frame; every process draws its picture for itself. */
export interface Picture {
  /** Empty for the instance's own. */
  userId: string
  streamType: number
  sourceId: string
  name: string
  width: number
  height: number
  fps: number
  bitrate: number
  /** Grows with each frame. */
  number: number
}

/** What a test changes in the SDK: for one user or everybody, in one room or in all. */
export interface Change {
  id?: string
  uid?: number
  room?: number | string
  /** A callback, or an operation that answers or fails. */
  name?: string
  /** How often this holds; always when absent. */
  times?: number
  /** Milliseconds by which the callback comes later. */
  delay?: number
  /** 0 for a callback that never comes, an empty list or a failing operation. */
  copies?: number
  /** Laid over the callback's own values. */
  record?: Record<string, unknown>
  /** Laid over what the SDK finds around it. */
  surroundings?: Partial<Surroundings>
}

/** What the service says to an instance of the SDK. */
export interface Guest {
  entered(refusal: string | null, people: Record<string, Streams>): void
  /** The server ended the stay. */
  removed(reason: number): void
  /** Null when the user has left. */
  changed(userId: string, streams: Streams | null): void
  heard(userId: string, level: number): void
  shown(picture: Picture): void
  /** The connection broke. */
  lost(): void
  change(change: Change): void
  say(name: string, record: Record<string, unknown>): void
}

/** Whether a test's choice of user and room fits an entry. */
export const concerns = (
  { uid, room }: Pick<Change, 'uid' | 'room'>,
  { userId, roomId, strRoomId }: Pick<Entry, 'userId' | 'roomId' | 'strRoomId'>,
) =>
  (uid === undefined || userId === `t_${uid}`) &&
  (room === undefined || room === (roomId || strRoomId))

type Call = [name: string, ...args: unknown[]]

/** The other end of a line, as an object whose operations are called there. */
export const farEnd = <Far extends object>(send: (call: Call) => void): Far =>
  new Proxy({} as Far, {
    get:
      (_target, name) =>
      (...args: unknown[]) =>
        send([String(name), ...args]),
  })

/** Carries out what came from the other end. */
export function obey(near: object, text: string): void {
  const [name, ...args] = JSON.parse(text) as Call
  ;(near as Record<string, (...args: unknown[]) => void>)[name]?.(...args)
}
