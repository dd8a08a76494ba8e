/*
 * Keeps the realtime rooms in memory and passes news between the connections in them. MediaRooms
 * holds the seats, the changes made so far and the cuts; a Seat joins the set when it is admitted
 * and drops out when it is given up. A room is no object of its own, just the seats whose entries
 * agree on the app and both room ids. What happens to one seat reaches the others as calls on
 * their guests.
 */
import { randomUUID } from 'node:crypto'
import {
  type Change,
  concerns,
  type Entry,
  type EntryChange,
  type Guest,
  type Picture,
  type Streams,
  watchKey,
} from './protocol'

const nothing: Streams = { audio: false, camera: false, screen: false }
const anchor = 20
/** How long the place of somebody whose connection broke is kept. */
const keptPlace = 10_000
export const RemovalReason = { REMOVED: 1, ROOM_CLOSED: 2, OTHER_CLIENT: 3 } as const

interface Platform {
  isSigned(entry: Entry): boolean
  /** Somebody's connection broke and didn't come back. */
  onOffline(entry: Entry): void
  /** Somebody has left a room, however it came. */
  onGone(entry: Entry): void
}

/** The realtime rooms: who is there, who publishes what, who watches whom. */
export class MediaRooms {
  readonly seats = new Set<Seat>()
  private readonly changes: Change[] = []
  private readonly cuts = new Map<string, number>()

  constructor(
    public platform: Platform = { isSigned: () => true, onOffline: () => {}, onGone: () => {} },
  ) {}

  open(guest: Guest): Seat {
    return new Seat(this, guest)
  }

  refusalOf(entry: Entry): string | null {
    if ((this.cuts.get(entry.userId) ?? 0) > Date.now()) return 'no connection'
    return this.platform.isSigned(entry) ? null : 'user signature is not valid'
  }

  /** Instances that enter later hear of it too. */
  change(change: Change): void {
    // The id is given once, so a guest that hears of a change now and again on entering can tell
    // that it is the same one.
    const numbered = { ...change, id: randomUUID() }
    this.changes.push(numbered)
    for (const { guest } of this.seats) guest.change(numbered)
  }

  tellChanges(guest: Guest): void {
    for (const change of this.changes) guest.change(change)
  }

  seatsOf(choice: Pick<Change, 'uid' | 'room'>): Seat[] {
    return [...this.seats].filter(({ entry }) => concerns(choice, entry))
  }

  /** Breaks a user's connections; for so long no new one comes about. */
  cut({ uid, seconds }: { uid: number; seconds: number }): void {
    // Noted before the connections break, so that a client coming straight back is already
    // refused.
    this.cuts.set(`t_${uid}`, Date.now() + seconds * 1000)
    for (const seat of this.seatsOf({ uid })) seat.cut()
  }
}

/** One connection of an instance of the SDK: in a room, or on the way there. */
export class Seat {
  entry = {} as Entry
  private away?: NodeJS.Timeout

  constructor(
    private readonly rooms: MediaRooms,
    readonly guest: Guest,
  ) {}

  enter(entry: Entry): void {
    // Comes before the check, so even a guest that is refused has heard of the changes.
    this.rooms.tellChanges(this.guest)
    const refusal = this.rooms.refusalOf(entry)
    if (refusal) {
      this.guest.entered(refusal, {})
      return
    }
    // Must be set before `others` is called, which finds the room through it.
    this.entry = entry
    // The same instance is coming back after a break: its old seat goes silently, and nobody hears
    // of a departure. Any other instance of the user is removed, which the room and the platform
    // do hear of.
    const earlier = this.others().find((seat) => seat.entry.userId === entry.userId)
    if (earlier?.entry.instance === entry.instance) earlier.giveUp()
    else earlier?.remove(RemovalReason.OTHER_CLIENT)

    const people = this.others().map((seat) => [seat.entry.userId, seat.published])
    this.rooms.seats.add(this)
    this.guest.entered(null, Object.fromEntries(people))
    this.tellOthers()
  }

  update(change: EntryChange): void {
    // Changes the entry in place; `others` tells a seat from the rest by this very object.
    Object.assign(this.entry, change)
    this.tellOthers()
  }

  speak(level: number): void {
    if (!this.published.audio) return
    for (const guest of this.guests()) guest.heard(this.entry.userId, level)
  }

  show(picture: Picture): void {
    const { userId, role } = this.entry
    if (role !== anchor) return
    const key = watchKey(userId, picture.streamType)
    const watching = this.others().filter(({ entry }) => entry.watched.includes(key))
    // The sender's id is laid over whatever the frame carried.
    for (const { guest } of watching) guest.shown({ ...picture, userId })
  }

  leave(): void {
    // Makes a second call do nothing, so the platform hears of a departure once.
    if (!this.rooms.seats.has(this)) return
    this.giveUp()
    for (const guest of this.guests()) guest.changed(this.entry.userId, null)
    this.rooms.platform.onGone(this.entry)
  }

  remove(reason: number): void {
    this.leave()
    this.guest.removed(reason)
  }

  lose(): void {
    if (!this.rooms.seats.has(this) || this.away) return
    // Whoever is back after 4 seconds takes over through `enter`, which stops this timer. After 10
    // seconds the seat leaves, and the platform hears `onGone` first, then `onOffline`.
    this.away = setTimeout(() => {
      this.leave()
      this.rooms.platform.onOffline(this.entry)
    }, keptPlace)
  }

  cut(): void {
    if (this.away) return
    this.lose()
    this.guest.lost()
  }

  private giveUp(): void {
    // Without this, the timer would still report somebody offline who has long come back.
    clearTimeout(this.away)
    this.rooms.seats.delete(this)
  }

  private get published(): Streams {
    // In any other role a user counts as publishing nothing, whatever the entry's streams say.
    return this.entry.role === anchor ? this.entry.streams : nothing
  }

  private tellOthers(): void {
    if (!this.rooms.seats.has(this)) return
    for (const guest of this.guests()) guest.changed(this.entry.userId, this.published)
  }

  private guests(): Guest[] {
    // Seats with a broken connection are passed over here, but `others` still counts them as
    // present.
    return this.others().flatMap(({ guest, away }) => (away ? [] : guest))
  }

  private others(): Seat[] {
    const { sdkAppId, roomId, strRoomId } = this.entry
    return [...this.rooms.seats].filter(
      ({ entry }) =>
        entry !== this.entry &&
        entry.sdkAppId === sdkAppId &&
        entry.roomId === roomId &&
        entry.strRoomId === strRoomId,
    )
  }
}
