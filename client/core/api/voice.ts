import { type RequestOptions, request } from '../http/request'
import { rowsIn, toRows } from './lists'
import { readObject, toRecord } from './readers'
import {
  type MicState,
  normalizeMicApplyEntry,
  normalizeMicState,
  normalizeRoomMember,
  type ServerId,
  toVoiceJoinResult,
  toVoiceRoomInfo,
} from './voiceRecords'

interface InRoom {
  room_id: number
}

const ask = (path: string, query: InRoom, options?: RequestOptions) =>
  request.get(path, { ...options, params: query })

/** Calls that only pass on what they get. Rooms and seats are read anew all the time. */
const send =
  <Body extends InRoom>(path: string) =>
  (body: Body, options?: RequestOptions) =>
    request.post(path, body, { ...options, isChange: false })

/** Calls that change the mic seats answer how they are now. */
const changeMic =
  <Body extends InRoom>(path: string) =>
  (body: Body, options?: RequestOptions): Promise<MicState> =>
    request.post(path, body, { ...options, isChange: false }).then(normalizeMicState)

export const getVoiceRoomInfo = (query: InRoom, options?: RequestOptions) =>
  ask('/voice/roomInfo', query, options).then(toRecord(toVoiceRoomInfo))

export const getVoiceRoomMembers = (query: InRoom, options?: RequestOptions) =>
  ask('/voice/memberList', query, options).then((answer) => {
    // An empty list may come as null.
    const hasList = Array.isArray(answer) || readObject(answer)?.list !== undefined
    return {
      list: toRows(normalizeRoomMember)(answer),
      ...(!hasList && { saysNothing: true }),
    }
  })

export const verifyVoiceRoomPassword = send<InRoom & { password: string }>('/voice/verifyPassword')
export const joinVoiceRoom = (body: InRoom, options?: RequestOptions) =>
  send('/voice/joinRoom')(body, options).then(toVoiceJoinResult)
export const quitVoiceRoom = send('/voice/leaveRoom')

export const getMicState = (query: InRoom, options?: RequestOptions) =>
  ask('/voice/mic/micState', query, options).then(normalizeMicState)

/** Seats the user at once, or in host mode puts them in the queue. */
export const applyForMic = changeMic('/voice/mic/apply')
export const cancelMicApplication = send('/voice/mic/cancelApply')

export const getMicApplyList = (query: InRoom, options?: RequestOptions) =>
  ask('/voice/mic/applyList', query, options).then((answer) => ({
    list: rowsIn(answer)
      .map(normalizeMicApplyEntry)
      .filter((entry) => entry !== undefined),
  }))

type Uid = InRoom & { uid: ServerId }
type TargetUid = InRoom & { target_uid: ServerId }

export const approveMicApplication = send<Uid>('/voice/mic/approve')
export const leaveMic = changeMic('/voice/mic/leave')

/** For leaving the room, which has no use for the seats any more. */
export const leaveMicRaw = send('/voice/mic/leave')
export const inviteToMicSeat = changeMic<Uid>('/voice/mic/inviteSeat')
export const kickFromMic = changeMic<Uid>('/voice/mic/kick')

export const kickRoomMember = send<TargetUid>('/voice/kickMember')
export const inviteToVoiceRoom = send<TargetUid>('/voice/inviteToRoom')

/** Lets a member into a locked room, so that they can be moved there. */
export const pullUserIntoRoom = send<TargetUid>('/voice/pullUser')

/** `mic_mode` comes from `micModeToApi`. */
export const setMicMode = send<InRoom & { mic_mode: 2 | 3 }>('/voice/setMicMode')
