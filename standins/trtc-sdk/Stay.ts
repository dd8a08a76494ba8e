/*
 * Carries one stay through its states and turns what the service reports into SDK callbacks. The
 * constructor connects at once and takes a seat with the entry; the answers come back through the
 * Guest methods. A lost connection leads from inRoom to lost and, by way of retries, back again,
 * while people keeps what the client was last told. The state over is final: late answers find it
 * and change nothing.
 */
import { errorText } from '@/shared/utils/errorText'
import type {
  Change,
  Entry,
  EntryChange,
  Guest,
  Picture,
  Streams,
} from '../platform/realtime/protocol'
import { type Line, service } from './service'

interface Owner {
  /** Answers what was said in the end, for tests may change it. */
  say(name: string, record?: Record<string, unknown>): Record<string, unknown>
  change(change: Change): void
  show(picture: Picture): void
}

/**
 * Stands for people not yet known and for those who have gone, so that changed can compare both
 * like anyone else.
 */
const silent: Streams = { audio: false, camera: false, screen: false }
const retryDelay = 1000

const availability = {
  audio: 'onUserAudioAvailable',
  camera: 'onUserVideoAvailable',
  screen: 'onUserSubStreamAvailable',
} as const

/** One stay in a room: from the entry to the exit, through lost connections. */
export class Stay implements Guest {
  /** Who else is there. */
  readonly people = new Map<string, Streams>()
  readonly levels = new Map<string, number>()
  private readonly startedAt = Date.now()
  private state: 'entering' | 'inRoom' | 'lost' | 'leaving' | 'over' = 'entering'
  private line?: Line

  constructor(
    readonly entry: Entry,
    private readonly owner: Owner,
  ) {
    this.connect()
  }

  get isInRoom(): boolean {
    return this.state === 'inRoom'
  }

  get seat(): Line['seat'] | undefined {
    return this.line?.seat
  }

  update(change: EntryChange): void {
    // The entry is kept up to date even without a seat, because a reconnection enters with it.
    Object.assign(this.entry, change)
    this.seat?.update(change)
  }

  /** The service ends what is published before it acknowledges. */
  exit(): void {
    if (this.state === 'over' || this.state === 'leaving') return
    // Set before the seat is removed, so that a connection lost meanwhile counts as the exit and
    // isn't retried.
    this.state = 'leaving'
    // Without a seat nobody would confirm the exit, so it is confirmed here.
    if (this.seat) this.seat.remove(0)
    else this.removed(0)
  }

  /** Leaves without a word. */
  drop(): void {
    // Comes first, so that whatever leaving and closing set off finds the stay over and stays
    // silent.
    this.state = 'over'
    this.seat?.leave()
    this.hangUp()
  }

  entered(refusal: string | null, people: Record<string, Streams>): void {
    // An answer that arrives after exit or drop no longer counts.
    if (this.state !== 'entering' && this.state !== 'lost') return
    if (refusal !== null) {
      this.refused(refusal)
      return
    }
    if (this.state === 'lost') this.owner.say('onConnectionRecovery')
    else {
      // The result is the time the entry took in milliseconds, at least 1 because zero and below
      // mean failure.
      const result = Math.max(1, Date.now() - this.startedAt)
      const answer = this.owner.say('onEnterRoom', { result })
      // A test may have turned the answer into a failure; the client was told so and must not be
      // left in the room.
      if (Number(answer.result) <= 0) {
        this.drop()
        return
      }
    }
    this.state = 'inRoom'
    // Whoever left during the interruption is missing from the new list and is reported as gone.
    // For the others changed reports only differences, so a person with the same streams causes no
    // callback.
    for (const userId of this.people.keys()) if (!people[userId]) this.changed(userId, null)
    for (const [userId, streams] of Object.entries(people)) this.changed(userId, streams)
  }

  removed(reason: number): void {
    if (this.state === 'over') return
    this.state = 'over'
    this.hangUp()
    this.owner.say('onExitRoom', { reason })
  }

  changed(userId: string, streams: Streams | null): void {
    const before = this.people.get(userId) ?? silent
    const now = streams ?? silent
    // Streams are reported before the departure: someone with only audio on who leaves gives
    // onUserAudioAvailable with 0, then onRemoteUserLeaveRoom.
    for (const stream of ['audio', 'camera', 'screen'] as const) {
      const available = Number(now[stream])
      if (before[stream] !== now[stream])
        this.owner.say(availability[stream], { userId, available })
    }
    if (streams) this.people.set(userId, streams)
    else {
      this.people.delete(userId)
      this.owner.say('onRemoteUserLeaveRoom', { userId, reason: 0 })
    }
  }

  heard(userId: string, level: number): void {
    this.levels.set(userId, level)
  }

  shown(picture: Picture): void {
    this.owner.show(picture)
  }

  lost(): void {
    // Runs on into refused, which sees the state lost and schedules the retry. During an entry the
    // same call reports the failure instead.
    if (this.state === 'inRoom') {
      this.state = 'lost'
      this.owner.say('onConnectionLost')
      this.owner.say('onTryToReconnect')
    }
    if (this.state === 'leaving') this.removed(0)
    else this.refused('no connection')
  }

  change(change: Change): void {
    this.owner.change(change)
  }

  say(name: string, record: Record<string, unknown>): void {
    this.owner.say(name, record)
  }

  /**
   * Catches a failed connection itself, since neither the constructor nor the retry waits for it.
   */
  private async connect(): Promise<void> {
    try {
      this.line = await service.connect(this)
    } catch (error) {
      this.refused(errorText(error))
      return
    }
    // The stay may have ended during the wait; the fresh line is then closed without entering.
    if (this.state === 'entering' || this.state === 'lost') this.seat?.enter({ ...this.entry })
    else this.hangUp()
  }

  /** Whoever was in the room tries until he is in again. */
  private refused(errMsg: string): void {
    this.hangUp()
    if (this.state === 'lost') {
      // The state is asked again after the delay, as an exit or drop in between must end the
      // retries.
      setTimeout(() => this.state === 'lost' && this.connect(), retryDelay)
    } else if (this.state === 'entering') {
      this.state = 'over'
      this.owner.say('onEnterRoom', { result: -1, errMsg })
    }
  }

  private hangUp(): void {
    this.line?.close()
    this.line = undefined
  }
}
