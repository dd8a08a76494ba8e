const beat = 5000
/** A busy computer skips some beats, too. */
const longestPause = 20_000
/** Until then the services have said whether the user went on elsewhere. */
const memory = 60_000

let lastBeat = Date.now()
let lastAbsence = Number.NEGATIVE_INFINITY

export function noteAbsence(): void {
  lastAbsence = performance.now()
}

/** Nobody tells a page that the computer has slept, and its other clock may have slept too. */
function noticeSleep(): void {
  if (Date.now() - lastBeat > longestPause) noteAbsence()
  lastBeat = Date.now()
}

export const watchForSleep = () => setInterval(noticeSleep, beat)

/**
 * Whether the computer has just slept or lost a room with its line. Meanwhile the user may have
 * entered the same room on another one, and the server can't tell the two apart.
 */
export function wasAway(): boolean {
  noticeSleep()
  return performance.now() - lastAbsence < memory
}
