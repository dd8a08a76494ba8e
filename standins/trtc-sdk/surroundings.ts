import type { SdkSize } from '@/main/trtc/sdk/contract'

export interface Device {
  deviceId: string
  deviceName: string
}

/** What the SDK finds on the machine and on the way to the service, until a test says otherwise. */
export const surroundings = {
  microphones: [
    { deviceId: 'mic-built-in', deviceName: '内置麦克风' },
    { deviceId: 'mic-usb', deviceName: 'USB Audio Device' },
  ] as Device[],
  speakers: [
    { deviceId: 'speaker-built-in', deviceName: '内置扬声器' },
    { deviceId: 'speaker-busy', deviceName: '蓝牙耳机（被占用）' },
  ] as Device[],
  /** How loud the user speaks, 0 to 100; by itself he speaks for three seconds of every five. */
  voice: null as number | null,
  /** How loud the system's own sound is. */
  systemSound: 30,
  rtt: 12,
  /** Percent, both ways. */
  loss: 0,
  /** 1 is best. */
  quality: 1,
  /** What the encoder manages at most. */
  largestPicture: null as SdkSize | null,
  highestRate: 60,
  /** Frames wait for a buffer of exactly this size. */
  wantedBuffer: null as SdkSize | null,
  /** Frames of other people come only after their callback was added a second time. */
  holdsFrames: false,
}

export type Surroundings = typeof surroundings

export function currentVoice({ voice }: Surroundings): number {
  const now = Date.now()
  return voice ?? (now % 5000 < 3000 ? Math.round(60 + 35 * Math.sin(now / 400)) : 0)
}
