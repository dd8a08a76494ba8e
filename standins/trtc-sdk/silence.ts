/** One mono AAC frame of 1024 silent samples at 48 kHz, with its transport header. */
const frame = Uint8Array.of(0xff, 0xf1, 0x4c, 0x40, 0x01, 0x7f, 0xfc, 0x01, 0x18, 0x20, 0x07)
const framesPerSecond = 48_000 / 1024

/** The bytes of an AAC file, or of its continuation, that plays silence for so long. */
export const silence = (milliseconds: number): Buffer =>
  Buffer.concat(Array(Math.ceil((milliseconds / 1000) * framesPerSecond)).fill(frame))
