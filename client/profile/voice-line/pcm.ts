/**
 * Holds sound of one channel as floats, meant to lie between -1 and 1, and carries it from
 * captured blocks to playable bytes. Blocks are joined and cut to the longest length, resampled if
 * an encoder needs another rate, and turned into 16 bits, where louder values are cut off. A
 * result may share memory with its input, as resampleLinear returns the same array for equal
 * rates.
 */
export type Samples = Float32Array<ArrayBuffer>

export const maxSeconds = 60

/** What was captured block by block, up to the longest voice line. */
export function joinBlocks(blocks: readonly Samples[], rate: number): Samples {
  const samples = new Float32Array(blocks.reduce((sum, { length }) => sum + length, 0))
  let end = 0
  for (const block of blocks) {
    samples.set(block, end)
    end += block.length
  }
  return samples.subarray(0, Math.floor(rate * maxSeconds))
}

export function resampleLinear(samples: Samples, from: number, to: number): Samples {
  if (from === to) return samples
  const ratio = to / from
  // Past the end the last sample is repeated; an empty input has none, so its result is a single
  // 0.
  const sampleAt = (place: number) => samples[Math.min(place, samples.length - 1)] ?? 0
  return new Float32Array(Math.max(1, Math.floor(samples.length * ratio))).map((_, place) => {
    const source = place / ratio
    const before = Math.floor(source)
    return sampleAt(before) + (sampleAt(before + 1) - sampleAt(before)) * (source - before)
  })
}

export const floatToInt16 = (samples: Samples) =>
  new Int16Array(samples.map((sample) => Math.round(Math.max(-1, Math.min(1, sample)) * 32_767)))

/** A WAV file of one channel with 16 bits. */
export function buildWavPreview(samples: Samples, rate: number): Blob {
  const pcm = floatToInt16(samples)
  const words = (...numbers: number[]) => Uint32Array.from(numbers)
  const halves = (...numbers: number[]) => Uint16Array.from(numbers)
  // The first length counts what follows it, 36 bytes of head and the samples: 100 samples give
  // 236 there and 200 before the data.
  const parts = [
    ...['RIFF', words(36 + pcm.byteLength), 'WAVE'],
    ...['fmt ', words(16), halves(1, 1), words(rate, rate * 2), halves(2, 16)],
    ...['data', words(pcm.byteLength), pcm],
  ]
  return new Blob(parts, { type: 'audio/wav' })
}
