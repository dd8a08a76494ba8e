/** The engine's own numbers for kinds of rooms and for who speaks in them. */
export const TrtcScene = {
  VIDEO_CALL: 0,
  LIVE: 1,
  AUDIO_CALL: 2,
  VOICE_CHAT_ROOM: 3,
} as const
export type TrtcScene = (typeof TrtcScene)[keyof typeof TrtcScene]

export const TrtcRole = { ANCHOR: 20, AUDIENCE: 21 } as const
export type TrtcRole = (typeof TrtcRole)[keyof typeof TrtcRole]
