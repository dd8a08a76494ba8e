import type { SdkSize } from '@/main/trtc/sdk/contract'

/** The squares' side and the first row, both even. Twice as high, it fits into wide pictures too. */
export const bandPlace = ({ width, height }: SdkSize) => ({
  side: Math.min(width / 24, height / 8) & ~1,
  top: Math.floor(height * 0.75) & ~1,
})

/** The part of a test picture that changes: its number in squares, and a bar that runs below them. */
export function drawBand(bytes: Uint8Array, size: SdkSize, frame: number): void {
  const { width } = size
  const { side, top } = bandPlace(size)
  bytes.fill(60, top * width, (top + 2 * side) * width)
  const bar = (frame * 8) % (width - side)
  for (let row = 0; row < side; row++) {
    const line = (top + row) * width
    for (let bit = 0; bit < 16; bit++) {
      const start = line + (4 + bit) * side
      bytes.fill((frame >> bit) & 1 ? 235 : 16, start, start + side)
    }
    const barStart = line + side * width + bar
    bytes.fill(200, barStart, barStart + side)
  }
}
