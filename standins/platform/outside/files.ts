import { type Exchange, send } from '../http'

/** Plain files: "bytes/N" is a body of N bytes, "voice/N.wav" a voice line of N seconds. */
export function answerFile({ response, rest }: Exchange) {
  const [, kind, number = ''] = /^(bytes|voice)\/(\d+)(?:\.wav)?$/.exec(rest) ?? []
  if (kind === 'bytes') {
    send(response, 200, 'application/octet-stream', Buffer.alloc(Number(number)))
  } else if (kind === 'voice') send(response, 200, 'audio/wav', melody(Number(number)))
  else send(response, 404, 'text/plain', '')
}

const rate = 8000
const notes = [523, 659, 784, 659, 587, 698, 880, 698]

/** A soft tune, two notes a second. */
function melody(seconds: number) {
  const samples = Buffer.alloc(seconds * rate)
  for (let place = 0; place < samples.length; place++) {
    const half = place / (rate / 2)
    const note = notes[Math.floor(half) % notes.length] ?? 0
    const loudness = 40 * (1 - (half % 1)) ** 2
    samples[place] = 128 + loudness * Math.sin((2 * Math.PI * note * place) / rate)
  }

  const head = Buffer.from('RIFF____WAVEfmt ____________________data____')
  head.writeUInt32LE(samples.length + 36, 4)
  head.writeUInt32LE(16, 16)
  // PCM, one channel, one byte a sample.
  head.writeUInt16LE(1, 20)
  head.writeUInt16LE(1, 22)
  head.writeUInt32LE(rate, 24)
  head.writeUInt32LE(rate, 28)
  head.writeUInt16LE(1, 32)
  head.writeUInt16LE(8, 34)
  head.writeUInt32LE(samples.length, 40)
  return Buffer.concat([head, samples])
}
