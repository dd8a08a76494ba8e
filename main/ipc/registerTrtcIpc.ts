/*
 * Exposes the shared trtcRuntime to pages by binding channels to the methods of the runtime, its
 * audio part and its screen sharing part. Who may call and whether the payload is valid is settled
 * in serve and servePort before a handler runs. Where a method's result isn't passed on, the
 * handler answers with one constant success object; elsewhere the page gets the method's own
 * result. Attaching a screen share view goes over a message port instead of a request with an
 * answer.
 */
import { trtcIpc } from '@/shared/ipc/TrtcIpc'
import { trtcRuntime } from '../trtc/TrtcRuntime'
import { serve, servePort } from './serve'

const done = { success: true } as const

export function registerTrtcIpc(): void {
  // Both parts are read once, at registration, so the handlers below keep using these two objects
  // for as long as they are registered.
  const { audio, screenShare } = trtcRuntime

  serve(trtcIpc.init, (identity) => trtcRuntime.init(identity))
  serve(trtcIpc.enterRoom, (room) => trtcRuntime.enterRoom(room))
  serve(trtcIpc.exitRoom, () => trtcRuntime.exitRoom())
  serve(trtcIpc.logout, () => trtcRuntime.logout())
  serve(trtcIpc.getState, () => trtcRuntime.getState())
  serve(trtcIpc.switchRole, (role) => trtcRuntime.switchRole(role))

  serve(trtcIpc.getDevices, () => audio.devices.getDevices())
  serve(trtcIpc.setDevice, (choice) => audio.setDevice(choice))
  serve(trtcIpc.setVolumes, (volumes) => {
    audio.setVolumes(volumes)
    return done
  })
  serve(trtcIpc.setAudioOptions, (options) => {
    audio.setAudioOptions(options)
    return done
  })
  serve(trtcIpc.applyVoicePreferences, (options) => audio.applyVoicePreferences(options))
  serve(trtcIpc.setPttHolding, (holding) => {
    audio.setPttHolding(holding)
    return done
  })
  serve(trtcIpc.setParentRoomAudioMuted, ({ active }) => {
    audio.setParentRoomAudioMuted(active)
    return done
  })
  serve(trtcIpc.startMicTest, (options) => audio.startMicTest(options))
  // Awaiting first means that the page hears of success only after the test has stopped, and that
  // a failure to stop rejects the call.
  serve(trtcIpc.stopMicTest, async (options) => {
    await audio.stopMicTest(options)
    return done
  })

  serve(trtcIpc.getRemoteAudioAvailable, () => audio.remote.getRemoteAudioAvailable())
  serve(trtcIpc.syncRemoteAudio, (request) => {
    audio.remote.syncRemoteAudio(request)
    return done
  })
  serve(trtcIpc.muteRemoteAudio, ({ userId, mute }) => audio.remote.muteRemoteAudio(userId, mute))
  serve(trtcIpc.setRemoteAudioVolume, ({ userId, volume }) =>
    audio.remote.setRemoteAudioVolume(userId, volume),
  )

  serve(trtcIpc.getScreenShareState, () => screenShare.getScreenShareState())
  serve(trtcIpc.getScreenCaptureSources, () => screenShare.getScreenCaptureSources())
  serve(trtcIpc.startScreenShare, (request) => screenShare.startScreenShare(request))
  serve(trtcIpc.updateScreenShare, (request) => screenShare.updateScreenShare(request))
  serve(trtcIpc.stopScreenShare, ({ keepSubRoom }) => screenShare.stopScreenShare(keepSubRoom))
  serve(trtcIpc.releaseScreenShareRoom, () => screenShare.releaseScreenShareSubRoom())
  serve(trtcIpc.setScreenShareMode, ({ concurrent }) => {
    screenShare.setScreenShareMode(concurrent)
    return done
  })
  serve(trtcIpc.setScreenShareViewTarget, ({ target }) =>
    screenShare.setScreenShareViewTarget(target),
  )
  serve(trtcIpc.setScreenShareAudioVolume, ({ userId, volume }) =>
    screenShare.setScreenShareAudioVolume(userId, volume),
  )
  serve(trtcIpc.startCameraPublish, () => screenShare.startCameraPublish())
  serve(trtcIpc.stopCameraPublish, () => screenShare.stopCameraPublish())
  // There is no call to reject here, so the page learns of a failed attachment from an error
  // message on the port.
  servePort(trtcIpc.attachScreenShareView, 'TRTC 屏享渲染通道初始化失败', (view, port) =>
    screenShare.attachScreenShareView(view, port),
  )
}
