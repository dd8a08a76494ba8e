const beat = 5000
/** A busy computer skips some beats, too. */
const longestPause = 20_000
/** Until then the services have said whether the user went on elsewhere. */
const memory = 60_000
/** Sooner after the loss of the line nobody gets into the room on another computer. */
const shortestLoss = 10_000

let lastBeat = Date.now()
let lastAbsence = Number.NEGATIVE_INFINITY
/** Infinite while there is a line. */
let lostAt = Number.POSITIVE_INFINITY

export function noteLine(isLost: boolean): void {
  noticeLoss()
  lostAt = isLost ? performance.now() : Number.POSITIVE_INFINITY
}

function noticeLoss(): void {
  if (performance.now() - lostAt < shortestLoss) return
  lastAbsence = performance.now()
  lostAt = Number.POSITIVE_INFINITY
}

/** Whoever enters a room here isn't elsewhere. */
export function endAbsence(): void {
  lastAbsence = Number.NEGATIVE_INFINITY
  lostAt = Number.POSITIVE_INFINITY
}

/** Nobody tells a page that the computer has slept, and its other clock may have slept too. */
function noticeSleep(): void {
  if (Date.now() - lastBeat > longestPause) lastAbsence = performance.now()
  lastBeat = Date.now()
}

export const watchForSleep = () => setInterval(noticeSleep, beat)

/**
 * Whether the computer has just slept or lost its line for a while. Meanwhile the user may have
 * entered the same room on another one, and the server can't tell the two apart.
 */
export function wasAway(): boolean {
  noticeSleep()
  noticeLoss()
  return performance.now() - lastAbsence < memory
}
