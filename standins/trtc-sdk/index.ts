import { appendFileSync, writeFileSync } from 'node:fs'
import { silence } from './silence'

export type TrtcCallback = (name: string, values: Record<string, unknown>) => void

export interface TrtcEnterParams {
  sdkAppId: number
  userId: string
  userSig: string
  roomId: number
  strRoomId: string
  role?: number
  privateMapKey?: string
  businessInfo?: string
  streamId?: string
  userDefineRecordId?: string
}

export interface TrtcDevice {
  deviceId: string
  deviceName: string
}

export interface TrtcRecording {
  filePath: string
  /** 0 is everything that is heard in the room. */
  recordingContent: number
  /** Milliseconds; 0 never splits the file. */
  maxDurationPerFile: number
}

const microphones: TrtcDevice[] = [
  { deviceId: 'mic-built-in', deviceName: '内置麦克风' },
  { deviceId: 'mic-usb', deviceName: 'USB Audio Device' },
]
const speakers: TrtcDevice[] = [
  { deviceId: 'speaker-built-in', deviceName: '内置扬声器' },
  { deviceId: 'speaker-busy', deviceName: '蓝牙耳机（被占用）' },
]

/**
 * Stands in for the realtime audio and video SDK: rooms without anybody else, devices that carry no
 * sound. Calls answer through the callback, later, as the real ones do.
 */
export class TrtcCloud {
  private callback: TrtcCallback = () => {}
  private micTest?: NodeJS.Timeout
  private recording?: { filePath: string; startedAt: number }

  setTRTCCloudCallback(callback: TrtcCallback): void {
    this.callback = callback
  }

  enterRoom(_room: TrtcEnterParams, _scene: number): void {
    this.answer('onEnterRoom', { result: 20 })
  }

  exitRoom(): void {
    this.answer('onExitRoom', { reason: 0 })
  }

  switchRole(_role: number, _privateMapKey: string): void {
    this.answer('onSwitchRole', { errCode: 0, errMsg: '' })
  }

  getDevicesList(type: number): TrtcDevice[] {
    return type === 0 ? microphones : speakers
  }

  setCurrentDevice(_type: number, deviceId: string): void {
    if (deviceId === 'speaker-busy') throw new Error('设备正被其他程序占用')
  }

  setAudioCaptureVolume(_volume: number): void {}
  setAudioPlayoutVolume(_volume: number): void {}
  startLocalAudio(_quality: number): void {}
  stopLocalAudio(): void {}

  startMicDeviceTest(interval: number, _playback: boolean): void {
    this.stopMicDeviceTest()
    this.micTest = setInterval(() => {
      const volume = Math.round(50 + 45 * Math.sin(Date.now() / 400))
      this.callback('onTestMicVolume', { volume })
    }, interval)
  }

  stopMicDeviceTest(): void {
    clearInterval(this.micTest)
  }

  /** Answers a negative number when the file can't be written. */
  startAudioRecording({ filePath }: TrtcRecording): number {
    try {
      writeFileSync(filePath, silence(100))
    } catch {
      return -2
    }
    this.recording = { filePath, startedAt: Date.now() }
    return 0
  }

  stopAudioRecording(): void {
    if (!this.recording) return
    const { filePath, startedAt } = this.recording
    this.recording = undefined
    appendFileSync(filePath, silence(Date.now() - startedAt))
  }

  destroy(): void {
    this.stopMicDeviceTest()
    this.stopAudioRecording()
    this.callback = () => {}
  }

  /** Tests let the SDK say what it would not say here. */
  answer(name: string, values: Record<string, unknown>): void {
    setTimeout(() => this.callback(name, values), 20)
  }
}
