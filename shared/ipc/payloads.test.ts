/*
 * Runs payloads straight through the schemas of the channels, without any process or window in
 * between. One table tells whether a payload fits, a second which text a refusal carries, and the
 * last test what the parsed data looks like. The `from` and `denied` rules are not exercised here.
 */
import { expect, test } from 'vitest'
import type { AnyChannel, ChannelRules } from './channel'
import { screenRecordIpc } from './ScreenRecordIpc'
import { screenshotIpc } from './ScreenshotIpc'
import { shortcutIpc } from './ShortcutIpc'
import { toolboxIpc } from './ToolboxIpc'
import { trtcIpc } from './TrtcIpc'
import { userContextIpc } from './UserDataIpc'
import { voiceRecordIpc } from './VoiceRecordIpc'

/**
 * The cast is needed because an event channel has no `payload` in its type. For a channel without
 * a schema the result is undefined, which equals neither true nor false, so such a row fails
 * instead of passing unnoticed.
 */
const check = (channel: AnyChannel, payload: unknown) =>
  (channel as ChannelRules<unknown, unknown>).payload?.safeParse(payload)

/**
 * The blanks around `userId` are deliberate: the last test expects `init` to trim them.
 */
const user = { sdkAppId: 1, userId: ' t_1 ', userSig: 'sig' }
/**
 * Repeats one id, so the limit is shown to count entries: 1000 fit and 1001 don't, and duplicates
 * are no reason to refuse.
 */
const ids = (count: number) => ({ onMicUserIds: Array(count).fill('t_1') })
const view = { userId: 't_1', local: false }

/**
 * The third value says whether the payload fits. Many rows stand in pairs around a limit: a remote
 * volume of 150 fits but 151 and 150.5 don't, while the screen share volume takes 50.5 and refuses
 * 101. Undefined and null are tried apart, because a payload that may be missing still may not be
 * null.
 */
const fitting: [AnyChannel, unknown, boolean][] = [
  [trtcIpc.init, { ...user, expireAt: 0 }, true],
  [trtcIpc.init, { ...user, expireAt: -1 }, false],
  [trtcIpc.init, { ...user, sdkAppId: 1.5 }, false],
  [trtcIpc.enterRoom, { ...user, scene: 3, roomId: 1, role: 20 }, true],
  [trtcIpc.enterRoom, { ...user, scene: 3, strRoomId: 'a' }, true],
  [trtcIpc.enterRoom, { ...user, scene: 3 }, false],
  [trtcIpc.enterRoom, { ...user, scene: 3, strRoomId: '  ' }, false],
  [trtcIpc.enterRoom, { ...user, scene: 4, roomId: 1 }, false],
  [trtcIpc.enterRoom, { ...user, scene: 3, roomId: 1, other: 1 }, false],
  [trtcIpc.setDevice, { kind: 'mic', deviceId: '' }, true],
  [trtcIpc.setVolumes, { inputVolume: Number.NaN }, false],
  [trtcIpc.applyVoicePreferences, undefined, true],
  [trtcIpc.applyVoicePreferences, null, false],
  [trtcIpc.startMicTest, undefined, true],
  [trtcIpc.stopMicTest, null, false],
  [trtcIpc.setPttHolding, { holding: true, other: 1 }, false],
  [trtcIpc.switchRole, 21, true],
  [trtcIpc.switchRole, 22, false],
  [trtcIpc.switchRole, { role: 20 }, false],
  [trtcIpc.syncRemoteAudio, ids(0), true],
  [trtcIpc.syncRemoteAudio, ids(1000), true],
  [trtcIpc.syncRemoteAudio, ids(1001), false],
  [trtcIpc.setRemoteAudioVolume, { userId: 'a', volume: 150 }, true],
  [trtcIpc.setRemoteAudioVolume, { userId: 'a', volume: 150.5 }, false],
  [trtcIpc.setRemoteAudioVolume, { userId: 'a', volume: 151 }, false],
  [trtcIpc.setScreenShareAudioVolume, { userId: 'a', volume: 50.5 }, true],
  [trtcIpc.setScreenShareAudioVolume, { userId: 'a', volume: 101 }, false],
  [trtcIpc.startScreenShare, { resolution: '4k', fps: 60, sourceId: 'a' }, true],
  [trtcIpc.startScreenShare, { resolution: '4k', fps: 24, sourceId: 'a' }, false],
  [trtcIpc.startScreenShare, { resolution: '4k' }, false],
  [trtcIpc.updateScreenShare, { resolution: '4k' }, true],
  [trtcIpc.updateScreenShare, { resolution: '4k', subRoomId: 'a' }, false],
  [trtcIpc.setScreenShareViewTarget, { target: null }, true],
  [trtcIpc.setScreenShareViewTarget, {}, false],
  [trtcIpc.attachScreenShareView, { ...view, streamType: 2 }, true],
  [trtcIpc.attachScreenShareView, { ...view, streamType: 1 }, false],
  [screenshotIpc.start, { requestId: 'a'.repeat(120), mode: 'region' }, true],
  [screenshotIpc.start, { requestId: 'a'.repeat(121) }, false],
  [screenshotIpc.start, { requestId: 'a', other: 1 }, false],
  [toolboxIpc.patch, undefined, true],
  [toolboxIpc.patch, { screenshotDir: 1 }, false],
  [toolboxIpc.patch, { other: '' }, false],
  [toolboxIpc.pickDirectory, { kind: 'screenshot' }, true],
  [toolboxIpc.pickDirectory, { kind: 'other' }, false],
  [userContextIpc.switch, { uid: '1', isDev: false }, true],
  [userContextIpc.switch, { uid: 1, isDev: false }, false],
  [voiceRecordIpc.reveal, { path: '' }, false],
  [voiceRecordIpc.reveal, { path: '/a', other: 1 }, false],
]
// The channel moves to the end of the row because the title fills its placeholders in order: name,
// payload, expected result.
test.each(fitting.map(([channel, ...rest]) => [channel.name, ...rest, channel] as const))(
  '%s takes %o: %s',
  (_name, payload, fits, channel) => {
    expect(check(channel, payload)?.success).toBe(fits)
  },
)

/**
 * These texts come from the schema's own messages, not from the channel's `refusal`. For `save`,
 * something that isn't an object gets the general text, and an object with a wrong or missing
 * field gets the one about saving. A plain array such as `[1]` does not count as bytes.
 */
const refused: [AnyChannel, unknown, string][] = [
  [screenRecordIpc.save, [], '录屏 IPC 参数无效'],
  [screenRecordIpc.save, undefined, '录屏 IPC 参数无效'],
  [screenRecordIpc.save, { fileName: 'a.webm', data: [1] }, '录屏保存参数无效'],
  [screenRecordIpc.save, { data: new Uint8Array(1) }, '录屏保存参数无效'],
  [screenRecordIpc.reveal, { path: '' }, '录屏定位参数无效'],
  [shortcutIpc.registerPtt, null, 'invalid shortcut register payload'],
  [shortcutIpc.registerPtt, { accelerator: 1 }, 'invalid shortcut accelerator'],
  [shortcutIpc.registerPtt, { accelerator: '  ' }, 'invalid shortcut accelerator'],
]
test.each(refused.map(([channel, ...rest]) => [channel.name, ...rest, channel] as const))(
  '%s refuses %o: %s',
  (_name, payload, text, channel) => {
    // Only the first issue is compared, so a schema that reports several must report this one
    // first.
    expect(check(channel, payload)?.error?.issues[0]?.message).toBe(text)
  },
)

test('what is trimmed, filled in or left out reaches the handler so', () => {
  expect(check(trtcIpc.init, user)?.data).toEqual({ ...user, userId: 't_1' })
  // Unlike `init`, this channel hands on the id with its blanks.
  expect(check(trtcIpc.muteRemoteAudio, { userId: ' a ', mute: true })?.data).toEqual({
    userId: ' a ',
    mute: true,
  })
  // A missing payload arrives as an empty object, so the handler can read fields from it.
  expect(check(trtcIpc.stopScreenShare, undefined)?.data).toEqual({})
  const recording = { fileName: 'a.webm', data: new Uint8Array(1) }
  // The unknown `dir` is dropped, not refused, even with a value of an odd type.
  expect(check(screenRecordIpc.save, { ...recording, dir: 5 })?.data).toEqual(recording)
})
