/*
 * Encodes captured samples as an MP3 of one channel. They are first brought to 48000 or 44100 Hz,
 * then go to the encoder block by block as 16 bit numbers. flush comes last, as it gives out what
 * the encoder still holds.
 */
import { Mp3Encoder } from '@breezystack/lamejs'
import { delay } from '@/shared/utils/delay'
import { errorText } from '@/shared/utils/errorText'
import { floatToInt16, resampleLinear, type Samples } from './pcm'

const blockLength = 1152
const kbps = 64

/** Takes a second for a whole minute, so it lets the page draw now and then. */
export async function encodeVoiceLineMp3(samples: Samples, rate: number): Promise<Blob> {
  const encodedRate = rate === 48_000 ? rate : 44_100
  const voice = resampleLinear(samples, rate, encodedRate)
  const parts: Uint8Array<ArrayBuffer>[] = []
  try {
    const encoder = new Mp3Encoder(1, encodedRate, kbps)
    for (let start = 0; start < voice.length; start += blockLength) {
      // True for the first block and each twentieth after it: 23040 samples, about half a second
      // of sound.
      if (start % (blockLength * 20) === 0) await delay(0)
      const block = floatToInt16(voice.subarray(start, start + blockLength))
      parts.push(Uint8Array.from(encoder.encodeBuffer(block)))
    }
    parts.push(Uint8Array.from(encoder.flush()))
  } catch (failure) {
    throw new Error(errorText(failure, '音频编码失败，请重试'))
  }
  const mp3 = new Blob(parts, { type: 'audio/mpeg' })
  if (!mp3.size) throw new Error('编码结果为空，请重新录制')
  return mp3
}
