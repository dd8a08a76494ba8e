/*
 * Answers the client's calls for sharing a screen from a voice room and for watching one. A share
 * is first prepared, then confirmed, which counts it against the quota and starts its two time
 * limits; heartbeat and resume renew the lease while the duration runs on. shareAt finds a share
 * and checks its state, and ownShareAt also checks whose it is, before a handler touches it. Most
 * changes of state and their signals are left to the functions in rules.
 */
import { type Calls, type MemberCall, Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { clubOf, roleIn } from '../clubs/rules'
import { issueUserSig, messagingAppId } from '../credentials'
import { userOf } from '../people/rules'
import type { Account, World } from '../world'
import { packageOf, sharePackages } from './packages'
import type { ScreenShare } from './records'
import {
  addViewer,
  after,
  coverOf,
  endShare,
  limitTime,
  pauseShare,
  removeViewer,
  sharerOf,
  sharesOf,
  startShare,
  tellOfShare,
} from './rules'

export const screenShareCalls: Calls = {
  'POST /screen/share/prepare': (call) => {
    const { world, input, uid, account } = call
    const source_room_id = input.number('source_room_id')
    // An unknown room gives undefined here and is refused just like one the caller hasn't entered.
    if (!world.rooms.get(source_room_id)?.members.has(uid)) throw new Refusal('请先进入语音频道')
    if (!account.may_share_screen) throw new Refusal('当前不可发起屏幕共享')
    // Only tested here; the share is counted when it's confirmed, so preparing one costs nothing.
    if (quotaOf(account).remain_times <= 0) throw new Refusal('本月屏幕共享次数已用完')

    // A share that was prepared but never confirmed gives way to the new one. The room wasn't told
    // of it and no timer runs for it, so setting its state is enough, without endShare.
    for (const earlier of sharesOf(world, { uid })) {
      if (earlier.state !== 'prepared') throw new Refusal('您已有进行中的屏幕共享')
      earlier.state = 'ended'
    }
    const pack = packageOf(account.share_package)
    // The package is kept with the share, so an account that changes its package later doesn't
    // alter the limits of this one.
    const share: ScreenShare = {
      room_id: `share-${++world.lastId}`,
      uid,
      source_room_id,
      state: 'prepared',
      start_time: '',
      pack,
      viewers: new Map(),
      timers: {},
    }
    world.screenShares.set(share.room_id, share)
    return {
      ...entryOf(call, share),
      package_type: pack.package_type,
      max_duration: pack.max_single_duration,
      max_audience: audienceOf(world, share),
      max_resolution: pack.max_resolution,
      max_fps: pack.max_fps,
      allow_kick: pack.allow_kick_audience,
      allow_cover: pack.allow_cover,
    }
  },

  'POST /screen/share/confirm': (call) => {
    const { world, account } = call
    // Only a prepared share passes, so a repeated confirm is refused and not counted twice.
    const share = ownShareAt(call, ['prepared'])
    account.shares_used++
    // Set before startShare, which sends it to the room as started_at.
    share.start_time = beijingTime()
    startShare(world, share)
    // In seconds, while packages count minutes: the free one's 60 become 3600. A rule other than 0
    // goes before the package.
    const duration = world.shareRules.duration || share.pack.max_single_duration * 60
    limitTime(world, share, 'duration', duration)
    return entryOf(call, share)
  },

  'POST /screen/share/resume': (call) => {
    // Announces the share again and gives it a new lease, but leaves the duration timer and
    // start_time as they were.
    startShare(call.world, ownShareAt(call))
    return { resumed: 1, remain_seconds: call.world.shareRules.lease }
  },

  'POST /screen/share/heartbeat': (call) => {
    const { lease } = call.world.shareRules
    const share = ownShareAt(call)
    limitTime(call.world, share, 'heartbeat', lease)
    return { room_id: share.room_id, remain_seconds: lease }
  },

  'POST /screen/share/pause': (call) => {
    // Wider than the default states, so that a pause which arrives after the end is answered with
    // paused: 0 and not refused.
    const share = ownShareAt(call, ['prepared', 'streaming', 'paused', 'ended'])
    pauseShare(call.world, share, call.input.text('reason'))
    return { paused: share.state === 'paused' ? 1 : 0 }
  },

  'POST /screen/share/stop': (call) =>
    endShare(call.world, ownShareAt(call, ['prepared', 'streaming', 'paused', 'ended'])),

  'GET /screen/share/active': ({ world, input }) => ({
    list: sharesOf(world, { source_room_id: input.number('room_id') })
      .filter(({ state }) => state !== 'prepared')
      .map((share) => ({
        room_id: share.room_id,
        ...faceOf(world, share.uid),
        im_user_id: sharerOf(world, share).im_user_id,
        cover_url: coverOf(world, share),
        start_time: share.start_time,
        online_count: share.viewers.size,
        is_streaming: share.state === 'streaming' ? 1 : 0,
        package_type: share.pack.package_type,
      })),
  }),

  'GET /screen/room/audiences': (call) => {
    // The map keeps the order of joining, so the list runs from the first viewer to the latest.
    const { viewers } = shareAt(call)
    const list = [...viewers].map(([uid, join_time]) => ({
      ...faceOf(call.world, uid),
      join_time,
      is_manager: 0,
    }))
    return { online_count: viewers.size, list }
  },

  'POST /screen/room/join': (call) => {
    const { world, uid } = call
    const share = shareAt(call)
    // Whoever already watches may join again even when it's full. With room for 10, the eleventh
    // is refused.
    if (!share.viewers.has(uid) && share.viewers.size >= audienceOf(world, share)) {
      throw new Refusal('该屏享观看人数已满')
    }
    addViewer(world, share, uid)
    return { ...entryOf(call, share), online_count: share.viewers.size, is_manager: 0 }
  },

  'POST /screen/room/leave': (call) => {
    // An ended share is accepted too: endShare has emptied its viewers, so removeViewer does
    // nothing and a late leave still succeeds.
    const share = shareAt(call, ['streaming', 'paused', 'ended'])
    removeViewer(call.world, share, call.uid)
    return { left: 1 }
  },

  'POST /screen/room/forceStop': (call) => {
    const { world, user } = call
    const share = shareAt(call)
    const club = clubOf(world, world.rooms.get(share.source_room_id)?.club_id ?? 0)
    // Roles 1 and 2 pass; a higher number means fewer rights here.
    if (roleIn(club, user) > 2) throw new Refusal('没有管理频道的权限')
    const { uid: target_uid, im_user_id: target_im_user_id } = sharerOf(world, share)
    const target = { target_uid, target_im_user_id }
    tellOfShare(world, share, 'screen_share_force_offline', target)
    // The sharer's client ends it by itself, unless it's out of reach.
    after(3, () => endShare(world, share))
  },

  'GET /screen/package/info': ({ world, uid, account }) => {
    const pack = packageOf(account.share_package)
    return {
      package_type: pack.package_type,
      package_name: pack.package_name,
      expire_time: pack.package_type === 1 ? '' : beijingTime(43 * 24 * 60),
      is_free: pack.package_type === 1 ? 1 : 0,
      buy_url: `${world.origin}/pages/share-package?uid=${uid}`,
      quota: quotaOf(account),
      capability: pack,
      packages: sharePackages,
    }
  },
}

/** A running share of anybody's. */
function shareAt(
  { world, input }: MemberCall,
  states: ScreenShare['state'][] = ['streaming', 'paused'],
) {
  const share = world.screenShares.get(input.text('room_id'))
  if (!share || !states.includes(share.state)) throw new Refusal('屏享房间已关闭')
  return share
}

function ownShareAt(call: MemberCall, states?: ScreenShare['state'][]) {
  // Without states, undefined is passed on and shareAt falls back to its default, streaming or
  // paused.
  const share = shareAt(call, states)
  if (share.uid !== call.uid) throw new Refusal('这不是你的屏幕共享')
  return share
}

/** What the caller needs to enter the share's realtime room. */
const entryOf = ({ user }: MemberCall, { room_id }: ScreenShare) => ({
  room_id,
  user_sig: issueUserSig(user.im_user_id).user_sig,
  sdk_app_id: messagingAppId,
})

/**
 * Worked out at each call, so a changed audience rule also counts for shares already running.
 * Those who watch stay even if it's now lower.
 */
const audienceOf = ({ shareRules }: World, { pack }: ScreenShare) =>
  shareRules.audience || pack.max_audience

function faceOf(world: World, uid: number) {
  const { nickname, avatar } = userOf(world, uid)
  return { uid, nickname, avatar }
}

/**
 * Uses the account's present package, not that of a share. Someone with 37 used who goes back to
 * the free 30 has 0 left, not -7.
 */
function quotaOf({ share_package, shares_used }: Account) {
  const total_times = packageOf(share_package).monthly_init_times
  return {
    quota_month: beijingTime().slice(0, 7),
    total_times,
    used_times: shares_used,
    remain_times: Math.max(0, total_times - shares_used),
  }
}
