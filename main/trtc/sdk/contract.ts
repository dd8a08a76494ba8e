/**
 * What the engine asks of the realtime audio and video SDK. Versions of it differ: an operation that
 * the installed one lacks is skipped, or its caller says that it can't be done.
 */
export interface SdkInstance {
  setTRTCCloudCallback?(callback: SdkCallback): void
  /** -1 lifts the limit on frames given to custom rendering. */
  setVideoRenderFPS?(fps: number): void
  setLogDirPath?(folder: string): void
  destroy?(): void

  enterRoom?(room: SdkRoom, scene: number): void
  exitRoom?(): void
  switchRole?(role: number, privateMapKey: string): void

  getDevicesList?(type: number): unknown
  getDeviceManager?(): SdkDeviceManager | undefined
  getMicDevicesList?(): unknown
  getSpeakerDevicesList?(): unknown
  setCurrentDevice?(type: number, deviceId: string): unknown
  setCurrentMicDevice?(deviceId: string): unknown
  setCurrentSpeakerDevice?(deviceId: string): unknown
  getCurrentDevice?(type: number): unknown

  setAudioCaptureVolume?(volume: number): void
  setAudioPlayoutVolume?(volume: number): void
  muteLocalAudio?(mute: boolean): void
  muteAllRemoteAudio?(mute: boolean): void
  muteRemoteAudio?(userId: string, mute: boolean): void
  setRemoteAudioVolume?(userId: string, volume: number): void
  setCurrentMicDeviceMute?(mute: boolean): void
  setCurrentSpeakerDeviceMute?(mute: boolean): void
  startLocalAudio?(quality: number): void
  stopLocalAudio?(): void
  setAudioQuality?(quality: number): void
  setNetworkQosParam?(qos: { preference: number; controlMode: number }): void
  enableVoiceEarMonitor?(enabled: boolean): void
  setVoiceEarMonitorVolume?(volume: number): void
  /** Without a place of a program it captures the sound of the whole system. */
  startSystemAudioLoopback?(program?: string): void
  setSystemAudioLoopbackVolume?(volume: number): void
  stopSystemAudioLoopback?(): void
  /** Versions take the flag and the parameters, the parameters alone, or the interval alone. */
  enableAudioVolumeEvaluation?(...form: unknown[]): void
  startMicDeviceTest?(interval: number, playback: boolean): void
  stopMicDeviceTest?(): void
  /** A number below 0 is a failure. */
  startAudioRecording?(recording: SdkRecording): number | undefined
  stopAudioRecording?(): void

  listCaptureSources?(thumbnail: SdkSize, icon: SdkSize): CaptureSourceEntry[]
  /** While a capture runs, it moves to the new source without a pause. */
  selectCaptureTarget?(
    source: CaptureSourceEntry,
    rect: CaptureRect,
    property: ScreenCaptureProperty,
  ): void
  setSubStreamEncoderParam?(param: VideoEncoderParam): void
  startScreenCapture?(streamType: SdkStreamType, param: VideoEncoderParam): void
  stopScreenCapture?(): void
  startLocalPreview?(): void
  stopLocalPreview?(): void

  startRemoteView?(userId: string, streamType: SdkStreamType): void
  stopRemoteView?(userId: string, streamType: SdkStreamType): void
  stopAllRemoteView?(): void
  /** A width and height of 0 release the buffer. */
  setLocalVideoBuffer?(...binding: VideoBufferBinding): void
  setRemoteVideoBuffer?(...binding: VideoBufferBinding): void
  addLocalRenderCallback?(pixelFormat: number, callback: RenderCallback): void
  removeLocalRenderCallback?(pixelFormat: number): void
  addRemoteRenderCallback?(userId: string, pixelFormat: number, callback: RenderCallback): void

  /** Takes `{ api, params }` as JSON text. */
  callExperimentalAPI?(request: string): void
}

/** One list: the callback's name, then its arguments, of which the first is a record. */
export type SdkCallback = (args: readonly unknown[]) => void

interface SdkDeviceManager {
  getDevicesList?(type: number): unknown
  setCurrentDevice?(type: number, deviceId: string): unknown
  getCurrentDevice?(type: number): unknown
  startMicDeviceTest?(interval: number, playback: boolean): void
  stopMicDeviceTest?(): void
}

export interface SdkRoom {
  sdkAppId: number
  userId: string
  userSig: string
  /** 0 when the room has a text id. */
  roomId: number
  strRoomId: string
  role?: number
  privateMapKey?: string
  businessInfo?: string
  streamId?: string
  userDefineRecordId?: string
}

export interface SdkRecording {
  filePath: string
  /** 0 is everything that is heard in the room. */
  recordingContent: number
  /** Milliseconds; 0 never splits the file. */
  maxDurationPerFile: number
}

export interface SdkSize {
  width: number
  height: number
}

/** The camera is the main stream, a shared screen the sub stream. */
export const SdkStream = { CAMERA: 0, SCREEN: 2 } as const
export type SdkStreamType = (typeof SdkStream)[keyof typeof SdkStream]

/** Four bytes a pixel. */
export interface SdkImage extends SdkSize {
  buffer?: Uint8Array
}

export interface CaptureSourceEntry extends SdkSize {
  sourceId: string
  /** 0 is a window, 1 a screen. */
  type: number
  sourceName?: string
  thumbBGRA?: SdkImage
  iconBGRA?: SdkImage
  isMinimizeWindow?: boolean
  isMainScreen?: boolean
}

export interface CaptureRect {
  left: number
  top: number
  right: number
  bottom: number
}

export interface ScreenCaptureProperty {
  enableCaptureMouse: boolean
  enableHighLight: boolean
  enableHighPerformance: boolean
  highLightColor: number
  highLightWidth: number
  enableCaptureChildWindow: boolean
}

export interface VideoEncoderParam {
  videoResolution: number
  resMode: number
  videoFps: number
  videoBitrate: number
  minVideoBitrate: number
  enableAdjustRes: boolean
}

export type VideoBufferBinding = [
  /** Empty for the own streams. */
  userId: string,
  buffer: Uint8Array,
  streamType: SdkStreamType,
  width: number,
  height: number,
  pixelFormat: number,
  bufferId: number,
]

/** [user id, stream type, width, height, timestamp, rotation, valid, buffer id] */
export type RenderCallback = (frame: readonly unknown[]) => void
