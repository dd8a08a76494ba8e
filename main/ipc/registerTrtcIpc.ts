import { trtcIpc } from '@/shared/ipc/TrtcIpc'
import { trtcRuntime } from '../trtc/TrtcRuntime'
import { serve, servePort } from './serve'

const done = { success: true } as const

export function registerTrtcIpc(): void {
  const { audio, remoteAudio, screenShare } = trtcRuntime

  serve(trtcIpc.init, (identity) => trtcRuntime.init(identity))
  serve(trtcIpc.enterRoom, (room) => trtcRuntime.enterRoom(room))
  serve(trtcIpc.exitRoom, () => trtcRuntime.exitRoom())
  serve(trtcIpc.logout, () => trtcRuntime.logout())
  serve(trtcIpc.getState, () => trtcRuntime.getState())
  serve(trtcIpc.switchRole, (role) => trtcRuntime.switchRole(role))

  serve(trtcIpc.getDevices, () => audio.getDevices())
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
    audio.setParentRoomMuted(active)
    return done
  })
  serve(trtcIpc.startMicTest, (options) => audio.startMicTest(options))
  serve(trtcIpc.stopMicTest, (options) => {
    audio.stopMicTest(options)
    return done
  })

  serve(trtcIpc.getRemoteAudioAvailable, () => remoteAudio.getAvailable())
  serve(trtcIpc.syncRemoteAudio, () => done)
  serve(trtcIpc.muteRemoteAudio, () => remoteAudio.mute())
  serve(trtcIpc.setRemoteAudioVolume, () => remoteAudio.setVolume())

  serve(trtcIpc.getScreenShareState, () => screenShare.getState())
  serve(trtcIpc.getScreenCaptureSources, () => screenShare.getSources())
  serve(trtcIpc.startScreenShare, () => screenShare.start())
  serve(trtcIpc.updateScreenShare, () => screenShare.update())
  serve(trtcIpc.stopScreenShare, () => screenShare.stop())
  serve(trtcIpc.releaseScreenShareRoom, () => done)
  serve(trtcIpc.setScreenShareMode, () => done)
  serve(trtcIpc.setScreenShareViewTarget, ({ target }) => screenShare.watch(target))
  serve(trtcIpc.setScreenShareAudioVolume, () => screenShare.setVolume())
  serve(trtcIpc.startCameraPublish, () => screenShare.startCamera())
  serve(trtcIpc.stopCameraPublish, () => done)
  servePort(trtcIpc.attachScreenShareView, 'TRTC 屏享渲染通道初始化失败', () =>
    screenShare.attachView(),
  )
}
