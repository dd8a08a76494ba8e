const quietest = 0.06
const gain = 2.2

/** How loud each bar's part of the waveform is, 0 to 1; a little more than nothing in silence. */
export function barLevels(count: number, waveform = new Uint8Array()): number[] {
  const width = Math.floor(waveform.length / count)
  return Array.from({ length: count }, (_, bar) => {
    const part = waveform.subarray(bar * width, (bar + 1) * width)
    const peak = part.reduce((highest, byte) => Math.max(highest, Math.abs(byte - 128)), 0) / 128
    return Math.max(quietest, Math.min(1, peak * gain))
  })
}
