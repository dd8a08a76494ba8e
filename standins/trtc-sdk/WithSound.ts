/*
 * Keeps the audio settings of an instance and turns them into volume numbers, without handling any
 * sound. Most setters just store a value that is read when levels are next worked out, while those
 * that decide whether audio is sent also publish the new state at once. For a given stay, speak
 * hands the own level to the seat and then, if volumes were asked for, reports them for everyone
 * with audio. Recording runs apart from these levels.
 */
import type { SdkRecording } from '@/main/trtc/sdk/contract'
import { InRoom } from './InRoom'
import { Recording } from './Recording'
import type { Stay } from './Stay'
import { currentVoice, type Device } from './surroundings'

/** Volume 1 would read as full in places that also take fractions. */
function scaled(level: number, percent: number): number {
  // Level 80 at 50 percent gives 40; at 150 percent it gives 120, which is cut to 100. Level 2 at
  // 50 percent gives 1, which ends up as 0.
  const volume = Math.min(100, Math.round((level * percent) / 100))
  return volume > 1 ? volume : 0
}

/** The part of the SDK that speaks and listens: levels stand for the sound. */
export abstract class WithSound extends InRoom {
  private readonly chosenDevices = new Map<number, string>()
  private readonly mutedUsers = new Set<string>()
  private readonly volumes = new Map<string, number>()
  private readonly recording = new Recording()
  private captureVolume = 100
  private playoutVolume = 100
  private systemVolume = 100
  private isMuted = false
  private isMicrophoneMuted = false
  private isSpeakerMuted = false
  private areOthersMuted = false
  private isSpeaking = false
  private sendsSystemSound = false
  private tellsVolumes = false
  private microphoneTest?: NodeJS.Timeout

  getDevicesList(type: number): Device[] {
    return type === 0 ? this.surroundings.microphones : this.surroundings.speakers
  }

  setCurrentDevice(type: number, deviceId: string): void {
    // Thrown before the choice is stored, so the device chosen earlier stays the current one.
    if (deviceId === 'speaker-busy') throw new Error('设备正被其他程序占用')
    this.chosenDevices.set(type, deviceId)
  }

  getCurrentDevice(type: number): Device | undefined {
    const devices = this.getDevicesList(type)
    // Falls back to the first device if none was chosen or the chosen one isn't in the list; an
    // empty list gives undefined.
    return devices.find((one) => one.deviceId === this.chosenDevices.get(type)) ?? devices[0]
  }

  setAudioCaptureVolume(volume: number): void {
    this.captureVolume = volume
  }

  setAudioPlayoutVolume(volume: number): void {
    this.playoutVolume = volume
  }

  startLocalAudio(_quality: number): void {
    this.isSpeaking = true
    this.publishAudio()
  }

  stopLocalAudio(): void {
    this.isSpeaking = false
    this.publishAudio()
  }

  muteLocalAudio(mute: boolean): void {
    this.isMuted = mute
    this.publishAudio()
  }

  /**
   * Unlike muteLocalAudio this publishes nothing: the audio stays available, and only the voice's
   * share of the own level falls to 0. System sound goes on.
   */
  setCurrentMicDeviceMute(mute: boolean): void {
    this.isMicrophoneMuted = mute
  }

  /**
   * Affects only outputLevel in the volume report; the users' volumes and their total stay as they
   * are.
   */
  setCurrentSpeakerDeviceMute(mute: boolean): void {
    this.isSpeakerMuted = mute
  }

  startSystemAudioLoopback(_program?: string): void {
    this.sendsSystemSound = true
    this.publishAudio()
  }

  stopSystemAudioLoopback(): void {
    this.sendsSystemSound = false
    this.publishAudio()
  }

  setSystemAudioLoopbackVolume(volume: number): void {
    this.systemVolume = volume
  }

  muteAllRemoteAudio(mute: boolean): void {
    this.areOthersMuted = mute
  }

  muteRemoteAudio(userId: string, mute: boolean): void {
    this.mutedUsers[mute ? 'add' : 'delete'](userId)
  }

  setRemoteAudioVolume(userId: string, volume: number): void {
    this.volumes.set(userId, volume)
  }

  enableAudioVolumeEvaluation(enabled: boolean, _params: unknown): void {
    this.tellsVolumes = enabled
  }

  // They change nothing that could be noticed here.
  setAudioQuality(_quality: number): void {}
  setNetworkQosParam(_qos: { preference: number; controlMode: number }): void {}
  enableVoiceEarMonitor(_enabled: boolean): void {}
  setVoiceEarMonitorVolume(_volume: number): void {}

  startMicDeviceTest(interval: number, _playback: boolean): void {
    // Without this a second start would leave the first interval running, with no handle left to
    // stop it.
    this.stopMicDeviceTest()
    this.microphoneTest = setInterval(() => {
      const volume = scaled(currentVoice(this.surroundings), this.captureVolume)
      this.say('onTestMicVolume', { volume })
    }, interval)
  }

  stopMicDeviceTest(): void {
    clearInterval(this.microphoneTest)
  }

  startAudioRecording({ filePath }: SdkRecording): number {
    return this.recording.start(filePath)
  }

  stopAudioRecording(): void {
    this.recording.stop()
  }

  override destroy(): void {
    // The interval holds on to the instance and would go on reporting volumes after it was
    // destroyed.
    this.stopMicDeviceTest()
    this.stopAudioRecording()
    super.destroy()
  }

  protected speak({ entry, people, levels, seat }: Stay): void {
    // Only role 20 with published audio has a level of its own; for others the seat is told 0.
    const own = entry.role === 20 && entry.streams.audio ? this.ownLevel() : 0
    // Comes before the return below, because others are to hear this level even if this instance
    // doesn't ask for volumes.
    seat?.speak(own)
    if (!this.tellsVolumes) return

    // People without audio are dropped by the empty array, while those with audio but no known
    // level are listed with 0.
    const others = [...people].flatMap(([userId, { audio }]) =>
      audio ? { userId, volume: this.volumeOf(userId, levels.get(userId) ?? 0) } : [],
    )
    // The leading 0 keeps the maximum from being -Infinity when nobody else has audio. The own
    // level isn't part of the total.
    const totalVolume = Math.max(0, ...others.map(({ volume }) => volume))
    this.say('onUserVoiceVolume', {
      userVolumes: [{ userId: '', volume: own }, ...others],
      totalVolume,
      outputLevel: this.isSpeakerMuted ? 0 : scaled(totalVolume, this.playoutVolume),
    })
  }

  private publishAudio(): void {
    // System sound alone is enough to keep audio published, but muting withdraws both it and the
    // voice.
    this.publish({ audio: !this.isMuted && (this.isSpeaking || this.sendsSystemSound) })
  }

  private ownLevel(): number {
    const isHeard = this.isSpeaking && !this.isMicrophoneMuted
    const { systemSound } = this.surroundings
    // The louder of the two counts, not their sum: a voice of 80 over system sound of 30 gives 80
    // at full volumes.
    return Math.max(
      isHeard ? scaled(currentVoice(this.surroundings), this.captureVolume) : 0,
      this.sendsSystemSound ? scaled(systemSound, this.systemVolume) : 0,
    )
  }

  private volumeOf(userId: string, level: number): number {
    const isMuted = this.areOthersMuted || this.mutedUsers.has(userId)
    return isMuted ? 0 : scaled(level, this.volumes.get(userId) ?? 100)
  }
}
