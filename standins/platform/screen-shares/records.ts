import type { SharePackage } from './packages'

/** What somebody shares in a voice room, published in a realtime room of its own. */
export interface ScreenShare {
  /** The realtime room. */
  room_id: string
  uid: number
  /** The voice room. */
  source_room_id: number
  state: 'prepared' | 'streaming' | 'paused' | 'ended'
  start_time: string
  /** The sharer's, when the room was made. */
  pack: SharePackage
  /** Time of joining by uid. */
  viewers: Map<number, string>
  /** The next warning or end, by what runs out. */
  timers: Partial<Record<'heartbeat' | 'duration', NodeJS.Timeout>>
}

export const initialScreenShares = () => ({
  screenShares: new Map<string, ScreenShare>(),
  shareRules: {
    /** Seconds until a share ends that isn't renewed. */
    lease: 15 * 60,
    /** Seconds that a share may last, and how many may watch; 0 for what the package allows. */
    duration: 0,
    audience: 0,
    /** Seconds between the warning and the end. */
    warning: 150,
  },
})

/** Part of an account. */
export const initialSharePackage = () => ({
  share_package: 1,
  /** Shares of this month. */
  shares_used: 0,
  may_share_screen: true,
})
