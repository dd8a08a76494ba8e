/** 0:07, 1:05. */
export const formatPlayTime = (seconds: number): string =>
  `${Math.floor(Math.round(seconds) / 60)}:${String(Math.round(seconds) % 60).padStart(2, '0')}`

/** The length of a voice message: 59″, then 1:00. */
export function formatVoiceDuration(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds))
  return whole < 60 ? `${Math.max(1, whole)}″` : formatPlayTime(whole)
}
