/*
 * Builds the object through which a page reaches the desktop process, grouped by subject. Most
 * entries are made by a helper from a channel alone: `requestTo` for requests, `subscriptionTo`
 * for events. The others are written out where arguments must be packed into one payload or an
 * incoming message checked. A few, such as the screen share views, come from neighbouring modules
 * and do part of their work in the page's own process. The object keeps no state of its own; role
 * and bootstrap data are fixed when it is built.
 */
import { appIpc, type BootstrapInfo } from '@/shared/ipc/AppIpc'
import { authIpc } from '@/shared/ipc/AuthIpc'
import { type BridgeResponse, bridgeIpc } from '@/shared/ipc/BridgeIpc'
import { floatingIpc } from '@/shared/ipc/FloatingIpc'
import { type ImEvent, type ImResponse, imIpc } from '@/shared/ipc/ImIpc'
import { type LogTailRequest, logIpc } from '@/shared/ipc/LogIpc'
import { permissionIpc } from '@/shared/ipc/PermissionIpc'
import { screenRecordIpc } from '@/shared/ipc/ScreenRecordIpc'
import { screenshotIpc } from '@/shared/ipc/ScreenshotIpc'
import { shortcutIpc } from '@/shared/ipc/ShortcutIpc'
import { toolboxIpc } from '@/shared/ipc/ToolboxIpc'
import { type ScreenShareViewTarget, trtcIpc } from '@/shared/ipc/TrtcIpc'
import { updateIpc } from '@/shared/ipc/UpdateIpc'
import {
  accountMemoryIpc,
  machineIpc,
  type OwnRecord,
  ownRecordIpc,
  preferencesIpc,
  userContextIpc,
} from '@/shared/ipc/UserDataIpc'
import { voiceRecordIpc } from '@/shared/ipc/VoiceRecordIpc'
import { type LooseChatTarget, windowIpc } from '@/shared/ipc/WindowIpc'
import type { LogLevel, LogMeta } from '@/shared/log/logRecord'
import type { AccountMemoryPatch } from '@/shared/settings/accountMemorySchema'
import type { PreferencesPatch } from '@/shared/settings/preferencesSchema'
import type { ToolboxConfigPatch } from '@/shared/settings/toolboxConfig'
import { createRequestId } from '@/shared/utils/requestId'
import type { WindowRole } from '@/shared/windowRole'
import { invoke, readSync, requestTo, send, subscribe, subscriptionTo } from './channels'
import { onImEvent } from './imEvents'
import { onBeforeQuitCleanup } from './quitCleanup'
import { attachScreenShareView, detachScreenShareView } from './ScreenShareRenderClient'

/** Everything that a page of the client can ask of the desktop process. */
export const createAppBridge = (role: WindowRole, bootstrap: BootstrapInfo) => ({
  platform: bootstrap.buildInfo.platform,
  role,
  bootstrap,

  app: {
    // Written out like the other arrow functions here, so the parameter's name and type are stated
    // in this place and become part of `AppBridge`.
    openExternal: (url: string) => invoke(appIpc.openExternal, url),
    saveRemoteImage: requestTo(appIpc.saveRemoteImage),
    copyRemoteImage: requestTo(appIpc.copyRemoteImage),
    readRemoteBytes: requestTo(appIpc.readRemoteBytes),
    // Reports a state, not an event: the page has to call it with true when sending begins and
    // with false when it is over.
    tellSending: (isSending: boolean) => send(appIpc.sending, isSending),
    onBeforeQuitCleanup,
  },

  auth: {
    // Reads the session within the call and returns it directly, so a page can use it before its
    // first asynchronous step.
    getSessionSync: () => readSync(authIpc.getSession),
    setSession: requestTo(authIpc.setSession),
    logout: requestTo(authIpc.logout),
    enterMain: requestTo(authIpc.enterMain),
    returnToAuth: requestTo(authIpc.returnToAuth),
    onSessionChanged: subscriptionTo(authIpc.sessionChanged),
    tellSessionLost: requestTo(authIpc.tellSessionLost),
    onSessionLost: subscriptionTo(authIpc.sessionLost),
  },

  im: {
    // The request id is made here for each call, so the page gives only the action and its payload
    // and can't reuse an id by mistake.
    request: (action: string, payload?: unknown) =>
      invoke(imIpc.request, { requestId: createRequestId(), action, payload }),
    onEvent: onImEvent,
    // Together with `onDispatch`, `respond` and `emitEvent` this is the side of the page that
    // serves the requests of others; `request` and `onEvent` are the side that asks.
    notifyHostReady: () => send(imIpc.hostReady),
    onDispatch: subscriptionTo(imIpc.dispatch),
    // The answer is one object, passed on as it is, so whatever ties it to its request must
    // already be in it.
    respond: (response: ImResponse) => send(imIpc.response, response),
    // For events that belong to no request; answers go through `respond`.
    emitEvent: (event: ImEvent) => send(imIpc.emit, event),
  },

  trtc: {
    init: requestTo(trtcIpc.init),
    enterRoom: requestTo(trtcIpc.enterRoom),
    exitRoom: requestTo(trtcIpc.exitRoom),
    logout: requestTo(trtcIpc.logout),
    getState: requestTo(trtcIpc.getState),
    getRemoteAudioAvailable: requestTo(trtcIpc.getRemoteAudioAvailable),
    getDevices: requestTo(trtcIpc.getDevices),
    setDevice: requestTo(trtcIpc.setDevice),
    setVolumes: requestTo(trtcIpc.setVolumes),
    setAudioOptions: requestTo(trtcIpc.setAudioOptions),
    applyVoicePreferences: requestTo(trtcIpc.applyVoicePreferences),
    startMicTest: requestTo(trtcIpc.startMicTest),
    stopMicTest: requestTo(trtcIpc.stopMicTest),
    setPttHolding: requestTo(trtcIpc.setPttHolding),
    switchRole: requestTo(trtcIpc.switchRole),
    syncRemoteAudio: requestTo(trtcIpc.syncRemoteAudio),
    muteRemoteAudio: requestTo(trtcIpc.muteRemoteAudio),
    setRemoteAudioVolume: requestTo(trtcIpc.setRemoteAudioVolume),
    getScreenCaptureSources: requestTo(trtcIpc.getScreenCaptureSources),
    startScreenShare: requestTo(trtcIpc.startScreenShare),
    updateScreenShare: requestTo(trtcIpc.updateScreenShare),
    // Called without an argument it still sends an object, with `keepSubRoom` undefined, so the
    // choice of a default is left to the receiver.
    stopScreenShare: (keepSubRoom?: boolean) => invoke(trtcIpc.stopScreenShare, { keepSubRoom }),
    releaseScreenShareRoom: requestTo(trtcIpc.releaseScreenShareRoom),
    getScreenShareState: requestTo(trtcIpc.getScreenShareState),
    // The bare flag is wrapped, since the channel takes an object: true is sent as { concurrent:
    // true }.
    setScreenShareMode: (concurrent: boolean) => invoke(trtcIpc.setScreenShareMode, { concurrent }),
    // Null is a value of its own here. It travels as { target: null }, so the receiver still gets
    // an object.
    setScreenShareViewTarget: (target: ScreenShareViewTarget | null) =>
      invoke(trtcIpc.setScreenShareViewTarget, { target }),
    // Two arguments become one payload with names, so their order matters only to the caller in
    // the page.
    setScreenShareAudioVolume: (userId: string, volume: number) =>
      invoke(trtcIpc.setScreenShareAudioVolume, { userId, volume }),
    // Despite the parameter's name the flag speaks of muting: true asks for the parent room's
    // audio to be muted.
    setParentRoomAudioMuted: (active: boolean) =>
      invoke(trtcIpc.setParentRoomAudioMuted, { active }),
    startCameraPublish: requestTo(trtcIpc.startCameraPublish),
    stopCameraPublish: requestTo(trtcIpc.stopCameraPublish),
    attachScreenShareView,
    detachScreenShareView,
    onEvent: subscriptionTo(trtcIpc.event),
    onAudioLevel: subscriptionTo(trtcIpc.audioLevel),
    onUserVolumes: subscriptionTo(trtcIpc.userVolumes),
    onNetworkQuality: subscriptionTo(trtcIpc.networkQuality),
    onUserAudioAvailable: subscriptionTo(trtcIpc.userAudioAvailable),
    onScreenShareState: subscriptionTo(trtcIpc.screenShareState),
  },

  preferences: {
    get: requestTo(preferencesIpc.get),
    // Takes a patch, so a page names just the settings it changes; `onChanged` is the way to
    // follow the changes.
    patch: (patch: PreferencesPatch) => invoke(preferencesIpc.patch, patch),
    onChanged: subscriptionTo(preferencesIpc.changed),
  },

  userContext: {
    // Both values go in one message, so the user and the environment flag can't be switched apart
    // from each other.
    switch: (uid: string, isDev: boolean) => invoke(userContextIpc.switch, { uid, isDev }),
    clear: requestTo(userContextIpc.clear),
    isEmpty: requestTo(userContextIpc.isEmpty),
  },

  accountMemory: {
    get: requestTo(accountMemoryIpc.get),
    // The same pattern as for the preferences, but on the channels of the account's memory and
    // with a patch type of its own.
    patch: (patch: AccountMemoryPatch) => invoke(accountMemoryIpc.patch, patch),
    onChanged: subscriptionTo(accountMemoryIpc.changed),
  },

  machine: {
    get: requestTo(machineIpc.get),
    patch: requestTo(machineIpc.patch),
    onChanged: subscriptionTo(machineIpc.changed),
  },

  ownRecord: {
    // Takes the record itself and not a patch; pages that want to hear of it subscribe with
    // `onChanged` below.
    tellChanged: (record: OwnRecord) => send(ownRecordIpc.tellChanged, record),
    onChanged: subscriptionTo(ownRecordIpc.changed),
  },

  permission: {
    getMicrophoneStatus: requestTo(permissionIpc.getMicrophoneStatus),
    requestMicrophone: requestTo(permissionIpc.requestMicrophone),
    getSystemAudioStatus: requestTo(permissionIpc.getSystemAudioStatus),
    openSystemAudioSettings: requestTo(permissionIpc.openSystemAudioSettings),
    getAccessibilityTrusted: requestTo(permissionIpc.getAccessibilityTrusted),
    requestAccessibility: requestTo(permissionIpc.requestAccessibility),
    openAccessibilitySettings: requestTo(permissionIpc.openAccessibilitySettings),
  },

  shortcut: {
    // Registering only hands over the key combination. Presses and releases come separately
    // through `onPttDown` and `onPttUp`, so a page needs both subscriptions to follow the holding
    // of the key.
    registerPtt: (accelerator: string) => invoke(shortcutIpc.registerPtt, { accelerator }),
    unregisterPtt: requestTo(shortcutIpc.unregisterPtt),
    onPttDown: subscriptionTo(shortcutIpc.pttDown),
    onPttUp: subscriptionTo(shortcutIpc.pttUp),
  },

  update: {
    check: requestTo(updateIpc.check),
    download: requestTo(updateIpc.download),
    onProgress: subscriptionTo(updateIpc.progress),
  },

  log: {
    // Packs four arguments into one record; `meta` may be left out and is then undefined.
    write: (level: LogLevel, module: string, message: string, meta?: LogMeta) =>
      invoke(logIpc.write, { level, module, message, meta }),
    // Without arguments it asks for 200 lines and leaves the date undefined. Spreading undefined
    // options adds nothing, so `minLevel` is present only when the caller gave it. To set it
    // without a date, pass undefined in second place.
    readTail: (lines = 200, date?: string, options?: Pick<LogTailRequest, 'minLevel'>) =>
      invoke(logIpc.readTail, { lines, date, ...options }),
  },

  screenRecord: {
    getDirectory: requestTo(screenRecordIpc.getDirectory),
    save: requestTo(screenRecordIpc.save),
    reveal: requestTo(screenRecordIpc.reveal),
  },

  toolbox: {
    get: requestTo(toolboxIpc.get),
    // Accepts a part of the configuration; `get` asks for the configuration itself.
    patch: (patch: ToolboxConfigPatch) => invoke(toolboxIpc.patch, patch),
    pickDirectory: requestTo(toolboxIpc.pickDirectory),
    onChanged: subscriptionTo(toolboxIpc.changed),
  },

  screenshot: {
    start: requestTo(screenshotIpc.start),
    onDone: subscriptionTo(screenshotIpc.done),
    onFullscreenDone: subscriptionTo(screenshotIpc.fullscreenDone),
  },

  voiceRecord: {
    start: requestTo(voiceRecordIpc.start),
    stop: requestTo(voiceRecordIpc.stop),
    getStatus: requestTo(voiceRecordIpc.getStatus),
    reveal: requestTo(voiceRecordIpc.reveal),
    onStatus: subscriptionTo(voiceRecordIpc.status),
  },

  window: {
    show: requestTo(windowIpc.show),
    showMain: requestTo(windowIpc.showMain),
    // The counterpart of `onMainNavigate`: both carry the hash inside an object, and pages deal
    // with the bare string on either side.
    navigateMain: (hash: string) => invoke(windowIpc.navigateMain, { hash }),
    // Returns what `subscribe` returns, as the ready-made subscriptions do not need a wrapper but
    // this one has to unpack its message.
    onMainNavigate: (callback: (hash: string) => void) =>
      subscribe(windowIpc.mainNavigate, (target) => {
        // A message without a string in `hash` is dropped silently. An empty string passes, since
        // only the type is checked.
        if (typeof target?.hash === 'string') callback(target.hash)
      }),
    minimize: requestTo(windowIpc.minimize),
    minimizeToTray: requestTo(windowIpc.minimizeToTray),
    // One method for both directions: true asks for the flashing, false for its end.
    flashMain: (active: boolean) => invoke(windowIpc.flashMain, { active }),
    maximize: requestTo(windowIpc.maximize),
    unmaximize: requestTo(windowIpc.unmaximize),
    close: requestTo(windowIpc.close),
    openFloating: requestTo(windowIpc.openFloating),
    closeFloating: requestTo(windowIpc.closeFloating),
    openScreenSharePopup: requestTo(windowIpc.openScreenSharePopup),
    getScreenSharePopupState: requestTo(windowIpc.getScreenSharePopupState),
    closeScreenSharePopup: requestTo(windowIpc.closeScreenSharePopup),
    onScreenSharePopupClosed: subscriptionTo(windowIpc.screenSharePopupClosed),
    // Without a chat the channel is invoked with no payload at all, which is not the same as {
    // chat: undefined }. Keep the two calls apart if the receiver is to tell a plain opening from
    // one with a target.
    openMessageWindow: (chat?: LooseChatTarget) =>
      chat === undefined
        ? invoke(windowIpc.openMessageWindow)
        : invoke(windowIpc.openMessageWindow, { chat }),
    // Differs from `app.openExternal`, which uses another channel and sends the address bare
    // instead of in an object.
    openWeb: (url: string) => invoke(windowIpc.openWeb, { url }),
    onWebWindowClosed: subscriptionTo(windowIpc.webWindowClosed),
    // Sends the texts only. No callback for a click can be given here.
    showNotification: (title: string, body: string) =>
      invoke(windowIpc.showNotification, { title, body }),
    consumePendingMessageChat: requestTo(windowIpc.consumePendingMessageChat),
    onOpenChat: subscriptionTo(windowIpc.openChat),
    onCloseAsked: subscriptionTo(windowIpc.closeAsked),
    openDevTools: requestTo(windowIpc.openDevTools),
    isMaximized: requestTo(windowIpc.isMaximized),
    getState: requestTo(windowIpc.getState),
    onMaximizedChanged: subscriptionTo(windowIpc.maximizedChanged),
    onStateChanged: subscriptionTo(windowIpc.stateChanged),
  },

  floating: {
    getSession: requestTo(floatingIpc.getSession),
    getHostState: requestTo(floatingIpc.getHostState),
    pushMembers: requestTo(floatingIpc.pushMembers),
    onMembersUpdated: subscriptionTo(floatingIpc.membersUpdated),
    closeAndLeaveRoom: requestTo(floatingIpc.closeAndLeaveRoom),
    navigateToChannel: requestTo(floatingIpc.navigateToChannel),
    onLeaveRoomRequest: subscriptionTo(floatingIpc.leaveRoomRequest),
    onNavigateToChannel: subscriptionTo(floatingIpc.navigateToChannelRequest),
    onHostStateChanged: subscriptionTo(floatingIpc.hostStateChanged),
  },

  bridge: {
    onRequest: subscriptionTo(bridgeIpc.dispatch),
    // Answers what came in through `onRequest`; the response object is passed on unchanged.
    respond: (response: BridgeResponse) => send(bridgeIpc.respond, response),
    onSessionExpired: subscriptionTo(bridgeIpc.sessionExpired),
  },
})

/**
 * Derived from the function, so a method added or changed above alters the type at once and no
 * second declaration has to be kept in step.
 */
export type AppBridge = ReturnType<typeof createAppBridge>
