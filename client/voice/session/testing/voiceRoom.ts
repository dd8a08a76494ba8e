import type { VoiceRoomSession } from '../state'

/** The session of a club's voice channel, unless `changes` make it another room. */
export const voiceRoom = (changes: Partial<VoiceRoomSession> = {}): VoiceRoomSession => ({
  kind: 'voice',
  target: { id: '31', roomId: 900, clubId: 12 },
  roomInfo: { room_name: '开黑一队' },
  joinResult: {},
  imGroupId: 'group-900',
  micState: null,
  floatingMembers: [],
  ...changes,
})

export const orderRoom = voiceRoom({ target: { id: 'order-room-77', roomId: 77 } })
export const auditionRoom = voiceRoom({ target: { id: 'audition-room-5', roomId: 5 } })
export const textChannel = voiceRoom({ kind: 'im-only' })
