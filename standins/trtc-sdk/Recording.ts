import { appendFileSync, writeFileSync } from 'node:fs'

/** One mono AAC frame of 1024 silent samples at 48 kHz, with its transport header. */
const frame = Uint8Array.of(0xff, 0xf1, 0x4c, 0x40, 0x01, 0x7f, 0xfc, 0x01, 0x18, 0x20, 0x07)
const framesPerSecond = 48_000 / 1024

/** The bytes of an AAC file, or of its continuation, that plays silence for so long. */
const silence = (milliseconds: number): Buffer =>
  Buffer.concat(Array(Math.ceil((milliseconds / 1000) * framesPerSecond)).fill(frame))

/** Records silence, as long as the recording lasts. */
export class Recording {
  private running?: { filePath: string; startedAt: number }

  /** Answers a negative number when the file can't be written. */
  start(filePath: string): number {
    try {
      writeFileSync(filePath, silence(100))
    } catch {
      return -2
    }
    this.running = { filePath, startedAt: Date.now() }
    return 0
  }

  stop(): void {
    if (!this.running) return
    const { filePath, startedAt } = this.running
    this.running = undefined
    appendFileSync(filePath, silence(Date.now() - startedAt))
  }
}
