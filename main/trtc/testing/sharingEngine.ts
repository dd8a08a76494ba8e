import { vi } from 'vitest'
import type { ScreenShareState } from '@/shared/ipc/TrtcIpc'
import type { CaptureSourceEntry, SdkInstance, SdkRoom } from '../sdk/contract'
import { pushes, room, settled, testEngine } from './testEngine'

export const screen: CaptureSourceEntry = {
  sourceId: 'first',
  type: 1,
  sourceName: ' 显示器 1 ',
  width: 3840,
  height: 2160,
}

/** What a page sends to share that screen; with a sub room's id it is shared there. */
export const screenRequest = { sourceId: '1:first', resolution: '1080p', fps: 30 } as const

/** An engine in a room, whose user has looked at what he can share. */
export async function sharingEngine(own: Partial<SdkInstance> = {}) {
  const test = testEngine({ listCaptureSources: () => [screen], ...own })
  await settled(test.engine.enterRoom(room))
  const share = test.engine.screenShare
  share.getScreenCaptureSources()
  vi.clearAllMocks()
  const main = test.sdk()
  const subs = () => test.made.slice(test.made.indexOf(main) + 1)
  return {
    ...test,
    share,
    main,
    /** The instances of sub rooms, in the order of their making. */
    subs,
    /** The rooms that each of them entered. */
    subRooms: () =>
      subs().map((sub) => sub.callsOf('enterRoom').map(([room]) => (room as SdkRoom).strRoomId)),
  }
}

export const shareStates = () => pushes('trtc:on-screen-share-state') as ScreenShareState[]

/** The phases that the windows were told, without repeats. */
export const phases = () =>
  shareStates()
    .map(({ phase }) => phase)
    .filter((phase, index, all) => phase !== all[index - 1])

export const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
