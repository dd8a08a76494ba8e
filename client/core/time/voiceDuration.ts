/** The length of a voice message: 59″, then 1:00. */
export function formatVoiceDuration(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds))
  if (whole < 60) return `${Math.max(1, whole)}″`
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`
}
