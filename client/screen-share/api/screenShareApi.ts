import { numberOf, type RawRecord, readObject, rowsOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'
import { isTrueFlag } from '@/client/core/trtc/screenShareSignals'
import { idText } from '@/shared/utils/imUserId'
import {
  toActiveScreenShare,
  toScreenPackageInfo,
  toScreenRoomAudiences,
  toScreenShareJoinResult,
  toScreenSharePrepareResult,
} from './records'

// A share has a realtime room of its own: `room_id` names that one, unless said otherwise.

/** Reads the answer to the named call, which is worthless without its room. */
const toRoom =
  <Room extends { room_id: string }>(call: string, read: (record: RawRecord) => Room) =>
  (answer: unknown): Room => {
    const room = read(readObject(answer) ?? {})
    if (!room.room_id) throw new Error(`[screenShare] ${call} 返回体缺少屏享房号`)
    return room
  }

const flagOf = (name: string) => (answer: unknown) => isTrueFlag(readObject(answer)?.[name])

const remainSecondsOf = (answer: unknown) => numberOf(readObject(answer)?.remain_seconds)

/** A share may yet start in another way, or be given up: whoever starts it tells the failure. */
const startShare = (step: string, body: object, options?: RequestOptions) =>
  request.post(`/screen/share/${step}`, body, { skipErrorToast: true, ...options })

/** Leases a room for a share in the voice room `source_room_id`. */
export const prepareScreenShare = (
  body: { club_id: number; source_room_id: number },
  options?: RequestOptions,
) => startShare('prepare', body, options).then(toRoom('prepare', toScreenSharePrepareResult))

/** The capture really runs in a room just leased. */
export const confirmScreenShare = (room_id: string, options?: RequestOptions) =>
  startShare('confirm', { room_id }, options).then(toRoom('confirm', toScreenShareJoinResult))

/** The capture runs again in a room that the user held already. */
export const resumeScreenShare = (room_id: string, options?: RequestOptions) =>
  startShare('resume', { room_id }, options).then((answer) => ({
    resumed: flagOf('resumed')(answer),
    remain_seconds: remainSecondsOf(answer),
  }))

/** Renews the lease. */
export const heartbeatScreenShare = (room_id: string, options?: RequestOptions) =>
  request
    .post('/screen/share/heartbeat', { room_id }, { ...options, isChange: false })
    .then((answer) => ({
      room_id: idText(readObject(answer)?.room_id) || room_id,
      remain_seconds: remainSecondsOf(answer),
    }))

/** Nothing is shared for now; the user keeps the room. */
export const pauseScreenShare = (room_id: string, reason = 'paused', options?: RequestOptions) =>
  request
    .post('/screen/share/pause', { room_id, reason }, { ...options, isChange: false })
    .then(flagOf('paused'))

/** Ends the user's share on the server, for everybody who watches it. */
export const stopScreenShareSession = (
  room_id: string,
  reason = 'user_stop',
  options?: RequestOptions,
) => request.post('/screen/share/stop', { room_id, reason }, options)

/** The shares of a voice room, which `room_id` names here. */
export const getActiveScreenShares = (room_id: number, options?: RequestOptions) =>
  request
    .get('/screen/share/active', { ...options, params: { room_id } })
    .then((answer) => rowsOf(readObject(answer)?.list, toActiveScreenShare))

export const getScreenRoomAudiences = (room_id: string, options?: RequestOptions) =>
  request
    .get('/screen/room/audiences', { ...options, params: { room_id } })
    .then(toScreenRoomAudiences)

/** Counts the user among a share's viewers, and answers how to enter its room. */
export const joinScreenRoom = (room_id: string, options?: RequestOptions) =>
  request
    .post('/screen/room/join', { room_id }, { ...options, isChange: false })
    .then(toRoom('join', toScreenShareJoinResult))

export const leaveScreenRoom = (room_id: string, options?: RequestOptions) =>
  request
    .post('/screen/room/leave', { room_id }, { ...options, isChange: false })
    .then(flagOf('left'))

/** Ends somebody else's share, which managers of the channel may do. */
export const forceStopScreenRoom = (room_id: string, options?: RequestOptions) =>
  request.post('/screen/room/forceStop', { room_id }, options)

export const getScreenPackageInfo = (options?: RequestOptions) =>
  request.get('/screen/package/info', options).then(toScreenPackageInfo)
