/*
 * Moves screen shares through their states, limits their time and tells the voice room of it.
 * Signals go to the group of the voice room, while the media runs in the share's own realtime
 * room. Each share carries its state, viewers and timers, and an ended one stays in
 * world.screenShares, where sharesOf passes over it.
 */
import { uidFromImUserId } from '@/shared/utils/imUserId'
import { beijingTime } from '../clock'
import { userOf } from '../people/rules'
import { RemovalReason } from '../realtime/MediaRooms'
import { tellRoom } from '../rooms/signals'
import type { World } from '../world'
import type { ScreenShare } from './records'

/** Those of one voice room or one sharer that aren't over. */
export const sharesOf = (
  { screenShares }: World,
  whose: Partial<Pick<ScreenShare, 'uid' | 'source_room_id'>>,
) =>
  [...screenShares.values()].filter(
    ({ state, uid, source_room_id }) =>
      state !== 'ended' &&
      (whose.uid ?? uid) === uid &&
      (whose.source_room_id ?? source_room_id) === source_room_id,
  )

/**
 * Without the voice room the signal is dropped silently. The share's id travels as session_id,
 * because tellRoom fills room_id with the voice room's.
 */
export function tellOfShare(
  world: World,
  { room_id, source_room_id }: ScreenShare,
  event: string,
  details: object,
) {
  const room = world.rooms.get(source_room_id)
  if (room) tellRoom(world, room, event, { session_id: room_id, ...details })
}

export const sharerOf = (world: World, { uid }: ScreenShare) => ({
  uid,
  im_user_id: userOf(world, uid).im_user_id,
})

export const coverOf = ({ origin }: World, { uid }: ScreenShare) =>
  `${origin}/images/scene/share-${uid}.webp`

/**
 * Serves both the first start and a resume, so it mustn't count the share or touch its duration.
 */
export function startShare(world: World, share: ScreenShare) {
  share.state = 'streaming'
  tellOfShare(world, share, 'screen_share_start', {
    ...sharerOf(world, share),
    sub_room_id: share.room_id,
    status: 'active',
    started_at: share.start_time,
    viewers_count: share.viewers.size,
    thumbnail_url: coverOf(world, share),
    is_streaming: true,
  })
  limitTime(world, share, 'heartbeat', world.shareRules.lease)
}

/**
 * The lease isn't stopped, so a paused share still ends unless it's renewed. Viewers are dropped
 * without a leave signal for each.
 */
export function pauseShare(world: World, share: ScreenShare, reason: string) {
  if (share.state !== 'streaming') return
  share.state = 'paused'
  share.viewers.clear()
  tellOfShare(world, share, 'screen_share_stop', { ...sharerOf(world, share), reason })
}

export function endShare(world: World, share: ScreenShare) {
  // Several paths may end the same share, such as either timer or a delayed forced stop. Only the
  // first gets past this line, so the room hears of one close.
  if (share.state === 'ended') return
  share.state = 'ended'
  share.viewers.clear()
  for (const timer of Object.values(share.timers)) clearTimeout(timer)
  tellOfShare(world, share, 'screen_share_close', sharerOf(world, share))
  // Clients hear of it before their media breaks off.
  after(0.5, () => {
    for (const seat of world.media.seatsOf({ room: share.room_id })) {
      seat.remove(RemovalReason.ROOM_CLOSED)
    }
  })
}

/** Warns before the time is up, and ends the share then. */
export function limitTime(
  world: World,
  share: ScreenShare,
  reason: keyof ScreenShare['timers'],
  seconds: number,
) {
  const { warning } = world.shareRules
  const { timers } = share
  // One slot per reason holds first the warning's timer, then the end's, so a renewal or endShare
  // cancels whichever is pending.
  clearTimeout(timers[reason])
  // With a lease of 900 and a warning of 150, the warning comes after 750 seconds and the end 150
  // later.
  timers[reason] = after(seconds - warning, () => {
    const details = { ...sharerOf(world, share), expire_in: warning, reason }
    tellOfShare(world, share, 'screen_expire_warn', details)
    timers[reason] = after(warning, () => endShare(world, share))
  })
}

export function addViewer(world: World, share: ScreenShare, uid: number) {
  if (share.viewers.has(uid)) return
  share.viewers.set(uid, beijingTime())
  tellOfViewer(world, share, uid, 'enter')
}

export function removeViewer(world: World, share: ScreenShare, uid: number) {
  if (share.viewers.delete(uid)) tellOfViewer(world, share, uid, 'leave')
}

function tellOfViewer(world: World, share: ScreenShare, uid: number, action: 'enter' | 'leave') {
  const viewer = userOf(world, uid)
  tellOfShare(world, share, 'screen_share_view', {
    im_user_id: sharerOf(world, share).im_user_id,
    viewer_uid: uid,
    viewer_im_user_id: viewer.im_user_id,
    viewer_name: viewer.nickname,
    viewer_avatar: viewer.avatar,
    action,
  })
}

/** Whoever leaves a voice room neither shares nor watches there any more. */
export function leaveShares(world: World, source_room_id: number, uid: number) {
  // Prepared shares are included, so one that was never confirmed ends as well when its owner
  // leaves.
  for (const share of sharesOf(world, { source_room_id })) {
    if (share.uid === uid) endShare(world, share)
    else removeViewer(world, share, uid)
  }
}

/** A viewer whose media has gone may come back at once, from another window for instance. */
export function loseViewer(world: World, room: string, im_user_id: string) {
  // Shares are keyed by their realtime room, so a room of any other kind finds nothing here.
  const share = world.screenShares.get(room)
  const uid = uidFromImUserId(im_user_id)
  if (!share || !uid) return
  after(5, () => {
    // Looked up only after the wait: whoever is back by then stays a viewer, with the old time of
    // joining and no signal.
    if (world.media.seatsOf({ uid, room }).length === 0) removeViewer(world, share, uid)
  })
}

/** Nothing that waits keeps the platform from ending. */
export const after = (seconds: number, act: () => void) => setTimeout(act, seconds * 1000).unref()
