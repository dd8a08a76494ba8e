import { z } from 'zod'
import { voicePreferencesSchema } from '../settings/preferencesSchema'
import { TrtcRole, TrtcScene } from '../trtc/rooms'
import {
  isScreenShareFps,
  type ScreenShareFps,
  type ScreenShareResolution,
  screenShareResolutions,
} from '../trtc/screenShareQuality'
import type { CommandResult } from './AppIpc'
import { event, request, withPort } from './channel'

export { TrtcRole, TrtcScene }

const text = (most: number) => z.string().trim().min(1).max(most)
const flag = z.boolean().optional()
const finite = z.number().optional()
const role = z.literal([TrtcRole.ANCHOR, TrtcRole.AUDIENCE])
const applicationId = z.int().positive().max(2_000_000_000).optional()
const voiceSnapshot = voicePreferencesSchema.optional()

const identity = {
  sdkAppId: z.int().positive(),
  userId: text(128),
  userSig: text(8192),
  expireAt: z.number().min(0).optional(),
}

const initRequest = z.strictObject(identity)

const enterRoomRequest = z
  .strictObject({
    ...identity,
    roomId: z.int().positive().optional(),
    strRoomId: text(64).optional(),
    scene: z.literal(Object.values(TrtcScene)),
    role: role.optional(),
    privateMapKey: z.string().max(8192).optional(),
    businessInfo: z.string().max(4096).optional(),
    streamId: z.string().max(256).optional(),
    userDefineRecordId: z.string().max(256).optional(),
    isDev: flag,
  })
  .refine((room) => room.roomId !== undefined || room.strRoomId !== undefined)

const deviceChoice = z.strictObject({ kind: z.enum(['mic', 'speaker']), deviceId: z.string() })
const volumes = z.strictObject({ inputVolume: finite, outputVolume: finite })
const audioOptions = z.strictObject({
  aiDenoise: flag,
  audioQuality: z.enum(['speech', 'standard', 'music']).optional(),
  systemLoopback: flag,
  loopbackVolume: finite,
  earMonitor: flag,
  earMonitorVolume: finite,
})
const voiceApplyOptions = z.strictObject({
  skipDevices: flag,
  skipRoleSwitch: flag,
  pttHolding: flag,
  publishingAllowed: flag,
  voiceSnapshot,
})
const micTestOptions = z.strictObject({ skipRoleSwitch: flag, voiceSnapshot })
const pttHolding = z.strictObject({ holding: z.boolean(), voiceSnapshot })
const remoteAudioSync = z.strictObject({
  onMicUserIds: z.array(text(128)).max(1000),
  hostModeGate: flag,
})
const remoteMute = z.strictObject({ userId: z.string().min(1), mute: z.boolean() })
const remoteVolume = z.strictObject({
  userId: z.string().min(1),
  volume: z.int().min(0).max(150),
})

const shareSettings = {
  resolution: z.enum(screenShareResolutions),
  fps: z.custom<ScreenShareFps>(isScreenShareFps).optional(),
  captureMouse: flag,
  captureChildWindow: flag,
  systemAudio: flag,
}
const shareStart = z.strictObject({
  ...shareSettings,
  sourceId: text(4096),
  subRoomId: text(160).optional(),
  userSig: text(512).optional(),
  sdkAppId: applicationId,
})
const shareUpdate = z.strictObject({ ...shareSettings, sourceId: text(4096).optional() })
const shareViewTarget = z.strictObject({
  subRoomId: text(160),
  trtcUserId: text(128),
  userSig: text(512).optional(),
  sdkAppId: applicationId,
})
const shareVolume = z.strictObject({ userId: text(128), volume: z.number().min(0).max(100) })
const renderAttach = z.strictObject({
  userId: text(128),
  local: z.boolean(),
  streamType: z.literal([0, 2]).optional(),
  subRoomId: text(160).optional(),
})

export type TrtcInitRequest = z.infer<typeof initRequest>
export type TrtcEnterRoomRequest = z.infer<typeof enterRoomRequest>
export type DeviceChoice = z.infer<typeof deviceChoice>
export type TrtcVolumes = z.infer<typeof volumes>
export type AudioOptions = z.infer<typeof audioOptions>
export type VoiceApplyOptions = z.infer<typeof voiceApplyOptions>
export type MicTestOptions = z.infer<typeof micTestOptions>
export type PttHolding = z.infer<typeof pttHolding>
export type RemoteAudioSyncRequest = z.infer<typeof remoteAudioSync>
export type ScreenShareStartRequest = z.infer<typeof shareStart>
export type ScreenShareUpdateRequest = z.infer<typeof shareUpdate>
export type ScreenShareViewTarget = z.infer<typeof shareViewTarget>
export type ScreenShareRenderAttach = z.infer<typeof renderAttach>

export interface TrtcState {
  phase: 'idle' | 'initialized' | 'entering' | 'inRoom' | 'exiting' | 'failed'
  initialized: boolean
  inRoom: boolean
  sdkAppId: number | null
  userId: string | null
  room: {
    roomId: number | null
    strRoomId: string | null
    scene: TrtcScene
    role: TrtcRole | null
  } | null
  lastError: string | null
}

export interface TrtcCommandResult {
  ok: boolean
  state: TrtcState
  error?: string
}

export interface TrtcEvent {
  type: string
  data?: unknown
}

export interface AudioDevice {
  deviceId: string
  deviceName: string
}

export interface AudioDeviceList {
  microphones: AudioDevice[]
  speakers: AudioDevice[]
}

export interface AudioLevel {
  inputLevel: number
  outputLevel: number
}

export interface UserVolumes {
  userVolumes: { userId: string; volume: number }[]
  totalVolume: number
}

export interface ScreenShareSettings {
  resolution: ScreenShareResolution
  fps: ScreenShareFps
  captureMouse: boolean
  /** With the windows that the shared one opens. */
  captureChildWindow: boolean
  systemAudio: boolean
}

export interface ScreenShareQuality {
  /** Counts the times that a quality was tried out. */
  session: number
  phase: 'verifying' | 'confirmed'
  requestedResolution: ScreenShareResolution
  activeResolution: ScreenShareResolution
  requestedFps: ScreenShareFps
  /** Measured, once confirmed. */
  activeFps: number
  /** What is really sent; 0 until confirmed. */
  width: number
  height: number
  /** Less is sent than was asked for. */
  fallback: boolean
}

export interface ScreenShareState {
  phase: 'idle' | 'starting' | 'sharing' | 'stopping' | 'error'
  ownerUserId: string | null
  local: boolean
  systemAudio: boolean
  startedAt: number | null
  /** Of an own share. */
  settings?: ScreenShareSettings
  /** Of an own share, once what it reaches is being tried out. */
  quality?: ScreenShareQuality
  error?: string
  remoteOwnerUserIds: string[]
  remoteCameraUserIds: string[]
  localCameraActive: boolean
}

export interface ScreenShareCommandResult extends CommandResult {
  state: ScreenShareState
}

export interface ScreenCaptureSource {
  id: string
  type: 'screen' | 'window'
  name: string
  thumbnailDataUrl: string
  iconDataUrl: string
  isMinimized: boolean
  width: number
  height: number
  isMainScreen: boolean
}

interface Done {
  success: true
}

const main = { from: ['main'], denied: 'TRTC IPC 仅允许主窗口调用' } as const
const mainOrPopup = {
  ...main,
  from: ['main', 'screenSharePopup'],
  unidentified: 'TRTC IPC 调用窗口不可识别',
} as const

export const trtcIpc = {
  init: request<TrtcState>()('trtc:init', {
    ...main,
    payload: initRequest,
    refusal: 'Invalid TRTC init payload',
  }),
  enterRoom: request<TrtcCommandResult>()('trtc:enter-room', {
    ...main,
    payload: enterRoomRequest,
    refusal: 'Invalid TRTC enter room payload',
  }),
  exitRoom: request<TrtcCommandResult>()('trtc:exit-room', main),
  logout: request<TrtcState>()('trtc:logout', main),
  getState: request<TrtcState>()('trtc:get-state', main),
  getRemoteAudioAvailable: request<{ userIds: string[] }>()(
    'trtc:get-remote-audio-available',
    main,
  ),
  getDevices: request<AudioDeviceList>()('trtc:get-devices', main),
  setDevice: request<CommandResult>()('trtc:set-device', {
    ...main,
    payload: deviceChoice,
    refusal: 'Invalid TRTC set device payload',
  }),
  setVolumes: request<Done>()('trtc:set-volumes', {
    ...main,
    payload: volumes,
    refusal: 'Invalid TRTC set volumes payload',
  }),
  setAudioOptions: request<Done>()('trtc:set-audio-options', {
    ...main,
    payload: audioOptions,
    refusal: 'Invalid TRTC audio options payload',
  }),
  applyVoicePreferences: request<CommandResult>()('trtc:apply-voice-preferences', {
    ...main,
    payload: voiceApplyOptions.optional(),
    refusal: 'Invalid TRTC voice preferences payload',
  }),
  startMicTest: request<CommandResult>()('trtc:start-mic-test', {
    ...main,
    payload: micTestOptions.optional(),
    refusal: 'Invalid TRTC start mic test payload',
  }),
  stopMicTest: request<Done>()('trtc:stop-mic-test', {
    ...main,
    payload: micTestOptions.optional(),
    refusal: 'Invalid TRTC stop mic test payload',
  }),
  setPttHolding: request<Done>()('trtc:set-ptt-holding', {
    ...main,
    payload: pttHolding,
    refusal: 'Invalid TRTC PTT payload',
  }),
  switchRole: request<CommandResult>()('trtc:switch-role', {
    ...main,
    payload: role,
    refusal: 'Invalid TRTC switch role payload',
  }),
  syncRemoteAudio: request<Done>()('trtc:sync-remote-audio', {
    ...main,
    payload: remoteAudioSync,
    refusal: 'Invalid TRTC sync remote audio payload',
  }),
  muteRemoteAudio: request<CommandResult>()('trtc:mute-remote-audio', {
    ...main,
    payload: remoteMute,
    refusal: 'Invalid muteRemoteAudio payload',
  }),
  setRemoteAudioVolume: request<CommandResult>()('trtc:set-remote-audio-volume', {
    ...main,
    payload: remoteVolume,
    refusal: 'Invalid setRemoteAudioVolume payload',
  }),
  getScreenCaptureSources: request<CommandResult & { sources: ScreenCaptureSource[] }>()(
    'trtc:get-screen-capture-sources',
    main,
  ),
  startScreenShare: request<ScreenShareCommandResult>()('trtc:start-screen-share', {
    ...main,
    payload: shareStart,
    refusal: 'Invalid TRTC start screen share payload',
  }),
  updateScreenShare: request<ScreenShareCommandResult>()('trtc:update-screen-share', {
    ...main,
    payload: shareUpdate,
    refusal: 'Invalid TRTC update screen share payload',
  }),
  stopScreenShare: request<ScreenShareCommandResult>()('trtc:stop-screen-share', {
    ...main,
    payload: z.strictObject({ keepSubRoom: flag }).default({}),
    refusal: 'Invalid TRTC stop screen share payload',
  }),
  releaseScreenShareRoom: request<Done>()('trtc:release-screen-share-room', main),
  getScreenShareState: request<ScreenShareState>()('trtc:get-screen-share-state', mainOrPopup),
  setScreenShareMode: request<Done>()('trtc:set-screen-share-mode', {
    ...main,
    payload: z.strictObject({ concurrent: z.boolean() }),
    refusal: 'Invalid TRTC set screen share mode payload',
  }),
  setScreenShareViewTarget: request<CommandResult>()('trtc:set-screen-share-view-target', {
    ...main,
    payload: z.strictObject({ target: shareViewTarget.nullable() }),
    refusal: 'Invalid TRTC set screen share view target payload',
  }),
  setScreenShareAudioVolume: request<CommandResult>()('trtc:set-screen-share-audio-volume', {
    ...main,
    payload: shareVolume,
    refusal: 'Invalid TRTC set screen share audio volume payload',
  }),
  setParentRoomAudioMuted: request<Done>()('trtc:set-parent-room-audio-muted', {
    ...main,
    payload: z.strictObject({ active: z.boolean() }),
    refusal: 'Invalid TRTC set parent room audio muted payload',
  }),
  startCameraPublish: request<CommandResult>()('trtc:start-camera-publish', main),
  stopCameraPublish: request<Done>()('trtc:stop-camera-publish', main),
  attachScreenShareView: withPort('trtc:attach-screen-share-view', {
    ...mainOrPopup,
    payload: renderAttach,
    refusal: 'Invalid TRTC screen share render payload',
  }),

  event: event<TrtcEvent>('trtc:event'),
  audioLevel: event<AudioLevel>('trtc:on-audio-level'),
  userVolumes: event<UserVolumes>('trtc:on-user-volumes'),
  networkQuality: event<{ quality: number } | { rtt: number }>('trtc:on-network-quality'),
  userAudioAvailable: event<{ userId: string; available: boolean }>('trtc:on-user-audio-available'),
  screenShareState: event<ScreenShareState>('trtc:on-screen-share-state'),
}
