import { appIpc, type BootstrapInfo } from '../shared/ipc/AppIpc'
import { type AuthSession, authIpc } from '../shared/ipc/AuthIpc'
import { type BridgeDispatch, type BridgeResponse, bridgeIpc } from '../shared/ipc/BridgeIpc'
import { floatingIpc } from '../shared/ipc/FloatingIpc'
import type {
  FloatingHostState,
  FloatingMembersPush,
  FloatingOpenPayload,
} from '../shared/ipc/floatingPayload'
import { type ImEvent, type ImRequest, type ImResponse, imIpc } from '../shared/ipc/ImIpc'
import { type LogTailRequest, logIpc } from '../shared/ipc/LogIpc'
import { permissionIpc } from '../shared/ipc/PermissionIpc'
import { screenRecordIpc } from '../shared/ipc/ScreenRecordIpc'
import {
  type ScreenshotDone,
  type ScreenshotSaved,
  screenshotIpc,
} from '../shared/ipc/ScreenshotIpc'
import { shortcutIpc } from '../shared/ipc/ShortcutIpc'
import { toolboxIpc } from '../shared/ipc/ToolboxIpc'
import {
  type AudioLevel,
  type AudioOptions,
  type DeviceChoice,
  type MicTestOptions,
  type PttHolding,
  type RemoteAudioSyncRequest,
  type RemoteMute,
  type RemoteVolume,
  type ScreenShareStartRequest,
  type ScreenShareState,
  type ScreenShareUpdateRequest,
  type ScreenShareViewTarget,
  type TrtcEnterRoomRequest,
  type TrtcEvent,
  type TrtcInitRequest,
  type TrtcRole,
  type TrtcVolumes,
  trtcIpc,
  type UserVolumes,
  type VoiceApplyOptions,
} from '../shared/ipc/TrtcIpc'
import { type UpdateProgress, updateIpc } from '../shared/ipc/UpdateIpc'
import {
  accountMemoryIpc,
  machineIpc,
  preferencesIpc,
  userContextIpc,
} from '../shared/ipc/UserDataIpc'
import { type VoiceRecordStatus, voiceRecordIpc } from '../shared/ipc/VoiceRecordIpc'
import {
  type LooseChatTarget,
  type MessageChatTarget,
  type ScreenSharePopupPayload,
  type WindowStateSnapshot,
  windowIpc,
} from '../shared/ipc/WindowIpc'
import type { LogLevel, LogMeta } from '../shared/log/logRecord'
import type { AccountMemory, AccountMemoryPatch } from '../shared/settings/accountMemorySchema'
import type { MachineSettings } from '../shared/settings/machineSettings'
import type { Preferences, PreferencesPatch } from '../shared/settings/preferencesSchema'
import type {
  ToolboxConfigPatch,
  ToolboxDirKind,
  ToolboxSnapshot,
} from '../shared/settings/toolboxConfig'
import { createRequestId } from '../shared/utils/requestId'
import type { WindowRole } from '../shared/windowRole'
import { invoke, readSync, send, subscribe } from './channels'
import { onImEvent } from './imEvents'
import { onBeforeQuitCleanup } from './quitCleanup'
import { type ScreenShareView, screenShareRenderClient } from './ScreenShareRenderClient'

type Callback<Payload = void> = (payload: Payload) => void

/** Everything that a page of the client can ask of the desktop process. */
export const createAppBridge = (role: WindowRole, bootstrap: BootstrapInfo) => ({
  platform: bootstrap.buildInfo.platform,
  role,
  bootstrap,

  app: {
    openExternal: (url: string) => invoke(appIpc.openExternal, url),
    saveRemoteImage: (image: { url: string; filename?: string }) =>
      invoke(appIpc.saveRemoteImage, image),
    copyRemoteImage: (image: { url: string }) => invoke(appIpc.copyRemoteImage, image),
    readRemoteBytes: (file: { url: string }) => invoke(appIpc.readRemoteBytes, file),
    onBeforeQuitCleanup,
  },

  auth: {
    getSessionSync: () => readSync(authIpc.getSession),
    setSession: (session: { token: string }) => invoke(authIpc.setSession, session),
    logout: () => invoke(authIpc.logout),
    enterMain: () => invoke(authIpc.enterMain),
    returnToAuth: () => invoke(authIpc.returnToAuth),
    onSessionChanged: (callback: Callback<AuthSession>) =>
      subscribe(authIpc.sessionChanged, callback),
  },

  im: {
    request: (action: string, payload?: unknown) =>
      invoke(imIpc.request, { requestId: createRequestId(), action, payload }),
    onEvent: (callback: Callback<ImEvent>) => onImEvent(callback),
    notifyHostReady: () => send(imIpc.hostReady),
    onDispatch: (callback: Callback<ImRequest>) => subscribe(imIpc.dispatch, callback),
    respond: (response: ImResponse) => send(imIpc.response, response),
    emitEvent: (event: ImEvent) => send(imIpc.emit, event),
  },

  trtc: {
    init: (identity: TrtcInitRequest) => invoke(trtcIpc.init, identity),
    enterRoom: (room: TrtcEnterRoomRequest) => invoke(trtcIpc.enterRoom, room),
    exitRoom: () => invoke(trtcIpc.exitRoom),
    logout: () => invoke(trtcIpc.logout),
    getState: () => invoke(trtcIpc.getState),
    getRemoteAudioAvailable: () => invoke(trtcIpc.getRemoteAudioAvailable),
    getDevices: () => invoke(trtcIpc.getDevices),
    setDevice: (choice: DeviceChoice) => invoke(trtcIpc.setDevice, choice),
    setVolumes: (volumes: TrtcVolumes) => invoke(trtcIpc.setVolumes, volumes),
    setAudioOptions: (options: AudioOptions) => invoke(trtcIpc.setAudioOptions, options),
    applyVoicePreferences: (options?: VoiceApplyOptions) =>
      invoke(trtcIpc.applyVoicePreferences, options),
    startMicTest: (options?: MicTestOptions) => invoke(trtcIpc.startMicTest, options),
    stopMicTest: (options?: MicTestOptions) => invoke(trtcIpc.stopMicTest, options),
    setPttHolding: (holding: PttHolding) => invoke(trtcIpc.setPttHolding, holding),
    switchRole: (role: TrtcRole) => invoke(trtcIpc.switchRole, role),
    syncRemoteAudio: (sync: RemoteAudioSyncRequest) => invoke(trtcIpc.syncRemoteAudio, sync),
    muteRemoteAudio: (choice: RemoteMute) => invoke(trtcIpc.muteRemoteAudio, choice),
    setRemoteAudioVolume: (choice: RemoteVolume) => invoke(trtcIpc.setRemoteAudioVolume, choice),
    getScreenCaptureSources: () => invoke(trtcIpc.getScreenCaptureSources),
    startScreenShare: (share: ScreenShareStartRequest) => invoke(trtcIpc.startScreenShare, share),
    updateScreenShare: (share: ScreenShareUpdateRequest) =>
      invoke(trtcIpc.updateScreenShare, share),
    stopScreenShare: (keepSubRoom?: boolean) => invoke(trtcIpc.stopScreenShare, { keepSubRoom }),
    releaseScreenShareRoom: () => invoke(trtcIpc.releaseScreenShareRoom),
    getScreenShareState: () => invoke(trtcIpc.getScreenShareState),
    setScreenShareMode: (concurrent: boolean) => invoke(trtcIpc.setScreenShareMode, { concurrent }),
    setScreenShareViewTarget: (target: ScreenShareViewTarget | null) =>
      invoke(trtcIpc.setScreenShareViewTarget, { target }),
    setScreenShareAudioVolume: (userId: string, volume: number) =>
      invoke(trtcIpc.setScreenShareAudioVolume, { userId, volume }),
    setParentRoomAudioMuted: (active: boolean) =>
      invoke(trtcIpc.setParentRoomAudioMuted, { active }),
    startCameraPublish: () => invoke(trtcIpc.startCameraPublish),
    stopCameraPublish: () => invoke(trtcIpc.stopCameraPublish),
    attachScreenShareView: (view: ScreenShareView) => screenShareRenderClient.attach(view),
    detachScreenShareView: (elementId?: string) => screenShareRenderClient.detach(elementId),
    onEvent: (callback: Callback<TrtcEvent>) => subscribe(trtcIpc.event, callback),
    onAudioLevel: (callback: Callback<AudioLevel>) => subscribe(trtcIpc.audioLevel, callback),
    onUserVolumes: (callback: Callback<UserVolumes>) => subscribe(trtcIpc.userVolumes, callback),
    onNetworkQuality: (callback: Callback<{ quality: number } | { rtt: number }>) =>
      subscribe(trtcIpc.networkQuality, callback),
    onUserAudioAvailable: (callback: Callback<{ userId: string; available: boolean }>) =>
      subscribe(trtcIpc.userAudioAvailable, callback),
    onScreenShareState: (callback: Callback<ScreenShareState>) =>
      subscribe(trtcIpc.screenShareState, callback),
  },

  preferences: {
    get: () => invoke(preferencesIpc.get),
    patch: (patch: PreferencesPatch) => invoke(preferencesIpc.patch, patch),
    onChanged: (callback: Callback<Preferences>) => subscribe(preferencesIpc.changed, callback),
  },

  userContext: {
    switch: (uid: string, isDev: boolean) => invoke(userContextIpc.switch, { uid, isDev }),
    clear: () => invoke(userContextIpc.clear),
  },

  accountMemory: {
    get: () => invoke(accountMemoryIpc.get),
    patch: (patch: AccountMemoryPatch) => invoke(accountMemoryIpc.patch, patch),
    onChanged: (callback: Callback<AccountMemory>) => subscribe(accountMemoryIpc.changed, callback),
  },

  machine: {
    get: () => invoke(machineIpc.get),
    patch: (patch: MachineSettings) => invoke(machineIpc.patch, patch),
    onChanged: (callback: Callback<MachineSettings>) => subscribe(machineIpc.changed, callback),
  },

  permission: {
    getMicrophoneStatus: () => invoke(permissionIpc.getMicrophoneStatus),
    requestMicrophone: () => invoke(permissionIpc.requestMicrophone),
    getSystemAudioStatus: () => invoke(permissionIpc.getSystemAudioStatus),
    openSystemAudioSettings: () => invoke(permissionIpc.openSystemAudioSettings),
    getAccessibilityTrusted: () => invoke(permissionIpc.getAccessibilityTrusted),
    requestAccessibility: () => invoke(permissionIpc.requestAccessibility),
    openAccessibilitySettings: () => invoke(permissionIpc.openAccessibilitySettings),
  },

  shortcut: {
    registerPtt: (accelerator: string) => invoke(shortcutIpc.registerPtt, { accelerator }),
    unregisterPtt: () => invoke(shortcutIpc.unregisterPtt),
    onPttDown: (callback: Callback) => subscribe(shortcutIpc.pttDown, () => callback()),
    onPttUp: (callback: Callback) => subscribe(shortcutIpc.pttUp, () => callback()),
  },

  update: {
    check: () => invoke(updateIpc.check),
    download: () => invoke(updateIpc.download),
    onProgress: (callback: Callback<UpdateProgress>) => subscribe(updateIpc.progress, callback),
  },

  log: {
    write: (level: LogLevel, module: string, message: string, meta?: LogMeta) =>
      invoke(logIpc.write, { level, module, message, meta }),
    readTail: (lines = 200, date?: string, options?: Pick<LogTailRequest, 'minLevel'>) =>
      invoke(logIpc.readTail, { lines, date, ...options }),
  },

  screenRecord: {
    getDirectory: () => invoke(screenRecordIpc.getDirectory),
    save: (recording: { fileName: string; data: Uint8Array<ArrayBuffer>; dir?: string }) =>
      invoke(screenRecordIpc.save, recording),
    reveal: (recording: { path: string }) => invoke(screenRecordIpc.reveal, recording),
  },

  toolbox: {
    get: () => invoke(toolboxIpc.get),
    patch: (patch: ToolboxConfigPatch) => invoke(toolboxIpc.patch, patch),
    pickDirectory: (folder: { kind: ToolboxDirKind }) => invoke(toolboxIpc.pickDirectory, folder),
    onChanged: (callback: Callback<ToolboxSnapshot>) => subscribe(toolboxIpc.changed, callback),
  },

  screenshot: {
    start: (capture: { requestId: string; mode?: 'region' | 'fullscreen'; hideWindow?: boolean }) =>
      invoke(screenshotIpc.start, capture),
    onDone: (callback: Callback<ScreenshotDone>) => subscribe(screenshotIpc.done, callback),
    onFullscreenDone: (callback: Callback<ScreenshotSaved>) =>
      subscribe(screenshotIpc.fullscreenDone, callback),
  },

  voiceRecord: {
    start: () => invoke(voiceRecordIpc.start),
    stop: () => invoke(voiceRecordIpc.stop),
    getStatus: () => invoke(voiceRecordIpc.getStatus),
    reveal: (recording: { path: string }) => invoke(voiceRecordIpc.reveal, recording),
    onStatus: (callback: Callback<VoiceRecordStatus>) => subscribe(voiceRecordIpc.status, callback),
  },

  window: {
    show: () => invoke(windowIpc.show),
    showMain: () => invoke(windowIpc.showMain),
    navigateMain: (hash: string) => invoke(windowIpc.navigateMain, { hash }),
    onMainNavigate: (callback: Callback<string>) =>
      subscribe(windowIpc.mainNavigate, (target) => {
        if (typeof target?.hash === 'string') callback(target.hash)
      }),
    minimize: () => invoke(windowIpc.minimize),
    minimizeToTray: () => invoke(windowIpc.minimizeToTray),
    flashMain: (active: boolean) => invoke(windowIpc.flashMain, { active }),
    maximize: () => invoke(windowIpc.maximize),
    unmaximize: () => invoke(windowIpc.unmaximize),
    close: () => invoke(windowIpc.close),
    openFloating: (payload: FloatingOpenPayload) => invoke(windowIpc.openFloating, payload),
    closeFloating: () => invoke(windowIpc.closeFloating),
    openScreenSharePopup: (payload: ScreenSharePopupPayload) =>
      invoke(windowIpc.openScreenSharePopup, payload),
    getScreenSharePopupState: () => invoke(windowIpc.getScreenSharePopupState),
    closeScreenSharePopup: () => invoke(windowIpc.closeScreenSharePopup),
    onScreenSharePopupClosed: (callback: Callback) =>
      subscribe(windowIpc.screenSharePopupClosed, () => callback()),
    openMessageWindow: (chat?: LooseChatTarget) =>
      chat === undefined
        ? invoke(windowIpc.openMessageWindow)
        : invoke(windowIpc.openMessageWindow, { chat }),
    openWeb: (url: string) => invoke(windowIpc.openWeb, { url }),
    onWebWindowClosed: (callback: Callback) =>
      subscribe(windowIpc.webWindowClosed, () => callback()),
    showNotification: (title: string, body: string) =>
      invoke(windowIpc.showNotification, { title, body }),
    consumePendingMessageChat: () => invoke(windowIpc.consumePendingMessageChat),
    onOpenChat: (callback: Callback<MessageChatTarget>) => subscribe(windowIpc.openChat, callback),
    openDevTools: () => invoke(windowIpc.openDevTools),
    isMaximized: () => invoke(windowIpc.isMaximized),
    getState: () => invoke(windowIpc.getState),
    onMaximizedChanged: (callback: Callback<boolean>) =>
      subscribe(windowIpc.maximizedChanged, callback),
    onStateChanged: (callback: Callback<WindowStateSnapshot>) =>
      subscribe(windowIpc.stateChanged, callback),
  },

  floating: {
    getSession: () => invoke(floatingIpc.getSession),
    getHostState: () => invoke(floatingIpc.getHostState),
    pushMembers: (push: FloatingMembersPush) => invoke(floatingIpc.pushMembers, push),
    onMembersUpdated: (callback: Callback<FloatingMembersPush>) =>
      subscribe(floatingIpc.membersUpdated, callback),
    closeAndLeaveRoom: () => invoke(floatingIpc.closeAndLeaveRoom),
    navigateToChannel: (channel: { clubId: number }) =>
      invoke(floatingIpc.navigateToChannel, channel),
    onLeaveRoomRequest: (callback: Callback) =>
      subscribe(floatingIpc.leaveRoomRequest, () => callback()),
    onNavigateToChannel: (callback: Callback<{ clubId: number }>) =>
      subscribe(floatingIpc.navigateToChannelRequest, callback),
    onHostStateChanged: (callback: Callback<FloatingHostState>) =>
      subscribe(floatingIpc.hostStateChanged, callback),
  },

  bridge: {
    onRequest: (callback: Callback<BridgeDispatch>) => subscribe(bridgeIpc.dispatch, callback),
    respond: (response: BridgeResponse) => send(bridgeIpc.respond, response),
    onSessionExpired: (callback: Callback) => subscribe(bridgeIpc.sessionExpired, () => callback()),
  },
})

export type AppBridge = ReturnType<typeof createAppBridge>
