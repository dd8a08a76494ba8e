/*
 * Checks the steps from captured blocks to a finished file, with arrays small enough to work out
 * the results by hand. The WAV preview and the MP3 are read back from their bytes, so their heads
 * are compared with the rates that went in.
 */
import { expect, test } from 'vitest'
import { encodeVoiceLineMp3 } from './encodeMp3'
import { buildWavPreview, floatToInt16, joinBlocks, resampleLinear } from './pcm'

test('samples become 16 bits', () => {
  const samples = Float32Array.of(0.5, -0.5, -1, 1.7)
  // 16383.5 is rounded up to 16384 but -16383.5 to -16383, as Math.round goes upwards at a half;
  // 1.7 is cut to 1 first.
  expect([...floatToInt16(samples)]).toEqual([16_384, -16_383, -32_767, 32_767])
})

test('what is captured beyond a minute is cut off', () => {
  const seconds = Array.from({ length: 61 }, (_, second) => new Float32Array(480).fill(second))
  // 61 blocks of a second each go in; 60 * 480 = 28800 samples stay, the last from block 59.
  const samples = joinBlocks(seconds, 480)
  expect([samples.length, samples.at(-1)]).toEqual([28_800, 59])
})

test('a slower rate is filled up between its samples', () => {
  const doubled = resampleLinear(Float32Array.of(0, 1, 0.5), 1, 2)
  // Place 3 lies at 1.5 in the source, halfway between 1 and 0.5, and place 5 past the last
  // sample, which is repeated.
  expect([...doubled]).toEqual([0, 0.5, 1, 0.75, 0.5, 0.5])
  expect(resampleLinear(new Float32Array(16_000), 16_000, 44_100)).toHaveLength(44_100)
})

test('the preview is a WAV file', async () => {
  const file = await buildWavPreview(new Float32Array(100), 16_000).arrayBuffer()
  const view = new DataView(file)
  const word = (at: number) => Buffer.from(file, at, 4).toString()
  // 44 bytes of head and 100 samples of two bytes.
  expect(file.byteLength).toBe(244)
  expect([0, 8, 12, 36].map(word)).toEqual(['RIFF', 'WAVE', 'fmt ', 'data'])
  expect([4, 16, 24, 28, 40].map((at) => view.getUint32(at, true))).toEqual([
    ...[236, 16, 16_000, 32_000, 200],
  ])
  expect([20, 22, 32, 34].map((at) => view.getUint16(at, true))).toEqual([1, 1, 2, 16])
})

/** The rates that a frame's head can name. */
const mp3Rates = [44_100, 48_000, 32_000]

test.each([
  [48_000, 48_000],
  [44_100, 44_100],
  [16_000, 44_100],
  [96_000, 44_100],
])('a voice captured at %i Hz is encoded at %i Hz, mono, 64 kbps', async (rate, encoded) => {
  // As many samples as the rate has in a second, so the tone lasts one second at each rate.
  const tone = new Float32Array(rate).map((_, place) =>
    Math.sin((place / rate) * 440 * 2 * Math.PI),
  )
  const bytes = new Uint8Array(await (await encodeVoiceLineMp3(tone, rate)).arrayBuffer())
  const [sync, version, rates = 0, channels = 0] = bytes
  expect([sync, version]).toEqual([0xff, 0xfb])
  expect([rates >> 4, mp3Rates[(rates >> 2) & 3], channels >> 6]).toEqual([5, encoded, 3])
  // Eight thousand bytes a second, and a few frames at the end.
  expect(Math.round(bytes.length / 1000)).toBe(8)
})
