/*
 * Keeps an instance's current stay in a room and sends its callbacks to the client. Published
 * streams and watched keys are held here as well as in the stay, so what is set before entering
 * goes along with the next entry. Every callback passes through say, where the changes that tests
 * ask for can alter, delay, repeat or swallow it. Those changes come from this instance alone or,
 * through a stay, from a list that all instances of the process share.
 */
import { randomUUID } from 'node:crypto'
import type { SdkCallback, SdkRoom } from '@/main/trtc/sdk/contract'
import { type Change, concerns, type Picture, type Streams } from '../platform/realtime/protocol'
import { Stay } from './Stay'
import { type Surroundings, surroundings } from './surroundings'

/** What tests change for all instances of this process; the last one holds. */
const sharedChanges: Change[] = []

/** The part of the SDK that talks back, and that enters and leaves rooms. */
export abstract class InRoom {
  protected stay?: Stay
  private readonly instance = randomUUID()
  private readonly ownChanges: Change[] = []
  /**
   * Both run from construction until destroy, and do nothing outside a room.
   */
  private readonly timers = [
    setInterval(() => this.stay?.isInRoom && this.speak(this.stay), 300),
    setInterval(() => this.stay?.isInRoom && this.report(), 2000),
  ]
  private callback: SdkCallback = () => {}
  private watched: string[] = []
  private streams: Streams = { audio: false, camera: false, screen: false }

  setTRTCCloudCallback(callback: SdkCallback): void {
    this.callback = callback
  }

  enterRoom(room: SdkRoom, _scene: number): void {
    const { sdkAppId, userId, userSig, roomId, strRoomId, role = 20 } = room
    const { instance, streams, watched } = this
    // The earlier stay ends without onExitRoom; its late answers no longer reach the client.
    this.stay?.drop()
    this.stay = new Stay(
      { sdkAppId, userId, userSig, roomId, strRoomId, role, instance, streams, watched },
      {
        say: this.say.bind(this),
        show: this.show.bind(this),
        change: (change) => {
          // Several instances can receive the same change, which must count only once in the
          // shared list.
          if (!sharedChanges.some(({ id }) => id === change.id)) sharedChanges.push(change)
        },
      },
    )
  }

  exitRoom(): void {
    this.stay?.exit()
  }

  switchRole(role: number, _privateMapKey: string): void {
    this.stay?.update({ role })
    this.say('onSwitchRole', { errCode: 0, errMsg: '' })
  }

  destroy(): void {
    // say looks the callback up when its timeout fires, so emptying it also silences what is
    // already scheduled.
    this.callback = () => {}
    this.stay?.drop()
    for (const timer of this.timers) clearInterval(timer)
  }

  /** The SDK never speaks within the call that it answers. */
  say(name: string, record: Record<string, unknown> = {}): Record<string, unknown> {
    // With copies at 0 the client hears nothing, yet the caller still gets the altered values back
    // and acts on them.
    const { delay = 0, copies = 1, record: other } = this.changeOf(name)
    const values = { ...record, ...other }
    for (let copy = 0; copy < copies; copy++) {
      setTimeout(() => this.callback([name, values]), delay)
    }
    return values
  }

  /** For tests: changes callbacks, answers and surroundings of this instance. */
  change(change: Change): void {
    this.ownChanges.push(change)
  }

  /** How a test wants the next callback or answer of this name. */
  protected changeOf(name: string): Change {
    // The latest match wins, and own changes come after shared ones. A change without times holds
    // for good; with times 2 it serves two calls, reaches 0 and is passed over.
    const change = this.changes.findLast((one) => one.name === name && one.times !== 0)
    if (change?.times) change.times--
    return change ?? {}
  }

  protected get surroundings(): Surroundings {
    // Later changes override earlier ones field by field, on a fresh object so that the common
    // defaults stay untouched.
    return Object.assign({}, surroundings, ...this.changes.map((change) => change.surroundings))
  }

  protected publish(change: Partial<Streams>): void {
    this.streams = { ...this.streams, ...change }
    this.stay?.update({ streams: this.streams })
  }

  protected watch(watched: string[]): void {
    this.watched = watched
    this.stay?.update({ watched })
  }

  protected abstract speak(stay: Stay): void
  protected abstract report(): void
  protected abstract show(picture: Picture): void

  private get changes(): Change[] {
    // Before the first entry there is no user or room to match, so a blank entry takes their
    // place.
    const entry = this.stay?.entry ?? { userId: '', roomId: 0, strRoomId: '' }
    return [...sharedChanges.filter((change) => concerns(change, entry)), ...this.ownChanges]
  }
}
