interface MemberSound {
  isSelf: boolean
  micMuted: boolean
  /** The user shares the system's sound, which is heard with a closed microphone too. */
  systemLoopback: boolean
  volumeSpeaking: boolean
}

/** Whether somebody counts as speaking, from what is heard and which microphones are open. */
export const isEffectivelySpeaking = (sound: MemberSound): boolean =>
  sound.volumeSpeaking && (!sound.micMuted || (sound.isSelf && sound.systemLoopback))
