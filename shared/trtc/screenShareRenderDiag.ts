/**
 * Gathers the timing of frames into running sums and hands out one report per window. The caller
 * notes arrivals, work and backlog as they happen and asks regularly whether a report is due; the
 * report closes the window and opens the next.
 */
export interface RenderDiagReport {
  frames: number
  avgIntervalMs: number
  maxIntervalMs: number
  arrivalFps: number
  avgWorkMs: number
  maxWorkMs: number
  slowWorkFrames: number
  backlogFrames: number
  windowMs: number
}

/** What a frame may take at 60 a second. */
const frameBudgetMs = 16.7

const oneDecimal = (value: number) => Math.round(value * 10) / 10

/** Sums up, window by window, how evenly frames come and how long each keeps its end busy. */
export function screenShareRenderDiag(windowMs = 2000) {
  const nothing = {
    frames: 0,
    intervalSum: 0,
    maxInterval: 0,
    workSum: 0,
    maxWork: 0,
    slowWorkFrames: 0,
    backlogFrames: 0,
  }
  let sums = { ...nothing }
  let start = 0
  let lastArrival: number | undefined

  function reset(now = performance.now()): void {
    sums = { ...nothing }
    start = now
    lastArrival = undefined
  }

  return {
    reset,

    noteArrival(now = performance.now()): void {
      // The first arrival opens the first window; after a reset the start is already set. Zero
      // means not started.
      start ||= now
      const interval = now - (lastArrival ?? now)
      sums.intervalSum += interval
      sums.maxInterval = Math.max(sums.maxInterval, interval)
      sums.frames++
      lastArrival = now
    },

    noteWork(ms: number): void {
      // Negative or non-finite times count as 0, or a single NaN would spoil the sum.
      const work = Number.isFinite(ms) ? Math.max(0, ms) : 0
      sums.workSum += work
      sums.maxWork = Math.max(sums.maxWork, work)
      if (work > frameBudgetMs) sums.slowWorkFrames++
    },

    noteBacklog(): void {
      sums.backlogFrames++
    },

    flushIfDue(now = performance.now()): RenderDiagReport | undefined {
      const { frames, intervalSum, maxInterval, workSum, maxWork, ...counts } = sums
      // A window without frames stays open, so the next report may span more than windowMs.
      if (!start || !frames || now - start < windowMs) return undefined
      const span = Math.max(1, now - start)
      // The sums were read out above; the last arrival is forgotten too, so no gap reaches across
      // windows.
      reset(now)
      return {
        ...counts,
        frames,
        avgIntervalMs: oneDecimal(intervalSum / Math.max(1, frames - 1)),
        maxIntervalMs: oneDecimal(maxInterval),
        arrivalFps: oneDecimal((frames * 1000) / span),
        avgWorkMs: oneDecimal(workSum / frames),
        maxWorkMs: oneDecimal(maxWork),
        windowMs: Math.round(span),
      }
    },
  }
}
