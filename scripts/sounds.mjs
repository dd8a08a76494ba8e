/*
 * Computes each sound sample by sample and writes it as an MP3 named after its key in `sounds`.
 * `render` reads the notes, lets `strike` add each one to a shared buffer, adds echoes, then sets
 * the loudness and fades the end; `encode` turns the result into MP3 bytes. The noise generator
 * keeps its state from one sound to the next, so the order of the table matters to the noise.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { Mp3Encoder } from '@breezystack/lamejs'

/**
 * Makes the client's sounds from the motifs below: `node scripts/sounds.mjs`, then commit
 * resources/sounds. A motif names its notes with their start in seconds: "G4@0 D5@.09".
 */

const sampleRate = 44_100
/**
 * In kilobits per second, as the encoder takes it.
 */
const bitRate = 96
/**
 * The slash at the end matters: without it, file names would resolve beside the folder instead of
 * inside it.
 */
const folder = new URL('../resources/sounds/', import.meta.url)

/** What is struck: partials as [multiple of the pitch, level, seconds to fade to a third]. */
const bell = {
  attack: 0.004,
  partials: [
    [1, 1, 0.3],
    [2, 0.45, 0.22],
    [3.01, 0.2, 0.12],
    [4.17, 0.14, 0.08],
    [5.43, 0.07, 0.05],
  ],
}
const glass = {
  attack: 0.008,
  partials: [
    [1, 1, 0.2],
    [2.76, 0.22, 0.09],
    [5.4, 0.08, 0.04],
  ],
}
const marimba = {
  attack: 0.003,
  partials: [
    [1, 1, 0.14],
    [3.93, 0.28, 0.045],
    [9.2, 0.06, 0.015],
  ],
}
const wood = {
  attack: 0.002,
  partials: [
    [1, 1, 0.045],
    [2.42, 0.5, 0.025],
    [4.1, 0.2, 0.012],
  ],
}
/**
 * Higher partials are weaker and die sooner: the fourth has level 0.125 and fades in about 0.086
 * s.
 */
const pluck = {
  attack: 0.005,
  partials: [1, 2, 3, 4, 5, 6, 7].map((n) => [n, n ** -1.5, 0.26 / n ** 0.8]),
}
const breath = {
  attack: 0.05,
  partials: [
    [1, 1, 0.32],
    [2, 0.16, 0.2],
    [3, 0.05, 0.12],
  ],
}
/** A water drop: the pitch rises by `glide` octaves while it sounds. */
const drop = { attack: 0.006, glide: 0.5, partials: [[1, 1, 0.06]] }

/** A brush on a drum: noise, which reaches the treble that notes don't. */
const brush = { attack: 0.012, partials: [], noise: [0.13, 0.1] }

/**
 * Each entry is the whole length in seconds, then voices as [instrument, notes, level], with level
 * 1 when left out. The length cuts off whatever still rings, so it must leave room after the last
 * note.
 */
const sounds = {
  'enter-1': [0.85, [marimba, 'G4@0 D5@.1 G5@.2'], [glass, 'G6@.2', 0.25]],
  'enter-2': [0.8, [glass, 'E5@0 B5@.14'], [breath, 'E4@0', 0.35]],
  'enter-3': [0.75, [wood, 'A4@0 A4@.11'], [bell, 'E5@.24 A5@.24', 0.6]],
  'enter-4': [0.9, [pluck, 'C4@0 E4@.07 G4@.14 C5@.21 E5@.28']],

  'message-1': [0.25, [drop, 'A5@0']],
  'message-2': [0.55, [glass, 'A5@0 E6@.09']],
  'message-3': [0.45, [marimba, 'E5@0 C5@.1']],
  'message-4': [0.3, [wood, 'D5@0 G5@.09']],
  'message-5': [0.9, [bell, 'D5@0 F#5@.12 A5@.24'], [marimba, 'D4@0 A4@.24', 0.6]],
  'message-6': [0.6, [pluck, 'G4@0 C5@.1']],
  'message-7': [0.9, [bell, 'E6@0 C6@.1 E6@.2 C6@.3 G6@.42'], [wood, 'E5@0 E5@.2 G5@.42', 0.5]],
  'message-8': [0.8, [breath, 'F4@0 A4@.04 C5@.08 E5@.12']],
  'message-9': [0.9, [bell, 'B4@0']],
  'message-10': [0.55, [marimba, 'A4@0 A4@.08 D5@.2']],
  'message-11': [0.7, [glass, 'G6@0 D6@.09 B5@.18']],
  'message-12': [0.5, [wood, 'G4@0 G4@.14'], [marimba, 'B4@.07 E5@.21', 0.8]],
  'message-13': [0.75, [pluck, 'A5@0 D5@.1 E5@.22']],
  'message-14': [0.5, [drop, 'G5@0 D5@.12 C6@.24']],
  'message-15': [0.9, [bell, 'F5@0 E6@0'], [glass, 'C6@.16', 0.8]],

  'speaker-test': [
    3.4,
    [pluck, 'C3@0 G3@.5 A2@1 E3@1.5 F2@2 C3@2.5', 0.9],
    [marimba, 'E5@0 G5@.25 D5@.5 G5@.75 C5@1 E5@1.25 B4@1.5 E5@1.75 A4@2 C5@2.17 F5@2.34'],
    [bell, 'E5@2.5 G5@2.5 C6@2.5', 0.45],
    [brush, 'C4@.25 C4@.75 C4@1.25 C4@1.75 C4@2.25 C4@2.5'],
    [brush, 'C4@0 C4@.5 C4@1 C4@1.5 C4@2', 0.5],
  ],
}

/**
 * Counted from C, where the octave number changes. There are no flats; write them as sharps.
 */
const semitones = { C: 0, 'C#': 1, D: 2, 'D#': 3, E: 4, F: 5, 'F#': 6, G: 7, 'G#': 8, A: 9, B: 11 }

/**
 * A4 gives 440 Hz, and C5 gives 440 · 2^(-9/12 + 1), about 523 Hz. Text of another form matches
 * nothing, and the destructuring throws.
 */
function readNote(text) {
  const [, name, octave, start] = /^([A-G]#?)(\d)@([\d.]+)$/.exec(text)
  return {
    pitch: 440 * 2 ** ((semitones[name] - 9) / 12 + Number(octave) - 4),
    start: Number(start),
  }
}

/** The same noise every time, so that the files change only when a motif does. */
let seed = 1
/**
 * Answers values between -1 and 1. The seed must not become 0, or it would stay there.
 */
function random() {
  seed = (seed * 48_271) % 2_147_483_647
  return seed / 1_073_741_823.5 - 1
}

/**
 * Adds to what is already in the buffer, so notes and voices overlap, and each rings on until the
 * buffer ends.
 */
function strike(samples, instrument, { pitch, start }, level) {
  const { attack, glide = 0, partials, noise: [hiss, hissFade] = [0, 1] } = instrument
  const first = Math.round(start * sampleRate)
  let phase = 0
  for (let index = first; index < samples.length; index++) {
    const time = (index - first) / sampleRate
    // Rises smoothly from 0 to 1 during the attack; a sudden start would click.
    const onset = time < attack ? Math.sin((Math.PI / 2) * (time / attack)) ** 2 : 1
    // The phase is summed up step by step because the pitch may move: a drop on A5 glides from 880
    // to about 1245 Hz within 0.06 s.
    phase += (2 * Math.PI * pitch * 2 ** (glide * Math.min(time / 0.06, 1))) / sampleRate
    // Draws a random number even where `hiss` is 0, so a change to any earlier note also shifts
    // the noise of later brushes.
    samples[index] += level * onset * hiss * Math.exp(-time / hissFade) * random()
    for (const [multiple, strength, fade] of partials) {
      samples[index] +=
        level * onset * strength * Math.exp(-time / fade) * Math.sin(phase * multiple)
    }
  }
}

/** A small room: echoes that fade, so that nothing sounds cut out of paper. */
function addRoom(samples) {
  // All four echoes start from this copy; reading `samples` instead would feed each echo into the
  // next.
  const dry = samples.slice()
  for (const [delay, feedback] of [
    [0.0297, 0.62],
    [0.0371, 0.58],
    [0.0411, 0.55],
    [0.0437, 0.52],
  ]) {
    const distance = Math.round(delay * sampleRate)
    const echo = dry.slice()
    // Must run forwards, since each value builds on an echo already computed. The first delay is
    // 1310 samples: its echoes come back at 0.05, then 0.031, each 0.62 of the one before.
    for (let index = distance; index < echo.length; index++) {
      echo[index] += feedback * echo[index - distance]
      samples[index] += 0.05 * echo[index - distance]
    }
  }
}

/** Loudness as the ear takes it: the upper half of the spectrum counts more. */
function loudness(samples) {
  const window = Math.round(0.15 * sampleRate)
  const bright = 1.25
  let previous = 0
  let sum = 0
  let most = 0
  const powers = samples.map((sample) => {
    // A steady level passes unchanged, while a sample that flips its sign each time counts 3.5
    // times.
    const heard = sample + bright * (sample - previous)
    previous = sample
    return heard ** 2
  })
  // A running sum over the last 0.15 s, 6615 samples: the newest power enters and the one that
  // drops out is taken off, with 0 before the start. The loudest such stretch decides, so silence
  // around a short sound doesn't count.
  for (let index = 0; index < powers.length; index++) {
    sum += powers[index] - (powers[index - window] ?? 0)
    most = Math.max(most, sum)
  }
  return Math.sqrt(most / window)
}

/**
 * The room comes before the measuring, because its echoes change both loudness and peak.
 */
function render([seconds, ...voices]) {
  const samples = new Float64Array(Math.round(seconds * sampleRate))
  for (const [instrument, notes, level = 1] of voices) {
    for (const note of notes.split(' ')) strike(samples, instrument, readNote(note), level)
  }
  addRoom(samples)

  const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  // Aims at equal loudness unless the peak would pass 0.8: loudness 0.2 and peak 1.2 allow 0.8 and
  // 0.67, so 0.67 is taken.
  const gain = Math.min(0.16 / loudness(samples), 0.8 / peak)
  const fadeOut = 0.12 * sampleRate
  return samples.map((sample, index) => {
    // Stays 1 until the last 0.12 s, then falls towards 0, so that a cut-off ring ends without a
    // click.
    const left = Math.min(1, (samples.length - index) / fadeOut)
    return sample * gain * Math.sin((Math.PI / 2) * left) ** 2
  })
}

/**
 * Samples must lie within -1 to 1, as an Int16Array wraps larger values round; `render` keeps them
 * to 0.8. `flush` delivers the frames that the encoder still holds, without which the end would be
 * missing.
 */
function encode(samples) {
  const encoder = new Mp3Encoder(1, sampleRate, bitRate)
  const whole = Int16Array.from(samples, (sample) => Math.round(sample * 32_767))
  return Buffer.concat(
    [encoder.encodeBuffer(whole), encoder.flush()].map((part) => Buffer.from(part)),
  )
}

mkdirSync(folder, { recursive: true })
// Files of the same name are overwritten, but the file of a motif that was removed or renamed
// stays in the folder.
for (const [id, motif] of Object.entries(sounds)) {
  writeFileSync(new URL(`${id}.mp3`, folder), encode(render(motif)))
}
