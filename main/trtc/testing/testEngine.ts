import { vi } from 'vitest'
import { TrtcScene } from '@/shared/ipc/TrtcIpc'
import { broadcast } from '../../ipc/broadcast'
import type { SdkInstance } from '../sdk/contract'
import { TrtcRuntime } from '../TrtcRuntime'
import { fakeSdk } from './fakeSdk'

export const user = { sdkAppId: 1400, userId: 't_1001', userSig: 'signature' }
export const room = { ...user, strRoomId: 'room-1', scene: TrtcScene.VOICE_CHAT_ROOM }

/** An engine whose SDK lets everybody in and out; given operations do otherwise. */
export function testEngine(own: Partial<SdkInstance> = {}) {
  const made: ReturnType<typeof fakeSdk>[] = []
  const engine = new TrtcRuntime(() => {
    const answer = (name: string, record: object) => () =>
      void setTimeout(() => sdk.say(name, { ...record }), 20)
    const sdk = fakeSdk({
      enterRoom: answer('onEnterRoom', { result: 20 }),
      exitRoom: answer('onExitRoom', { reason: 0 }),
      switchRole: answer('onSwitchRole', { errCode: 0 }),
      startScreenCapture: answer('onScreenCaptureStarted', {}),
      getDevicesList: (type) => [{ deviceId: `${type}-first` }, { deviceId: `${type}-second` }],
      ...own,
    })
    made.push(sdk)
    return sdk.instance
  })
  return {
    engine,
    /** Every instance, in the order of their making. */
    made,
    /** The one in use. */
    sdk: () => made.at(-1) as (typeof made)[number],
  }
}

/** What every window was sent on a channel; the runner has to mock `broadcast`. */
export const pushes = (channel: string) =>
  vi
    .mocked(broadcast)
    .mock.calls.filter(([{ name }]) => name === channel)
    .map(([, payload]) => payload as unknown)

export const events = () => pushes('trtc:event').map((event) => (event as { type: string }).type)

/** Time passes until the engine has answered. */
export async function settled<Answer>(answer: Promise<Answer>): Promise<Answer> {
  await vi.advanceTimersByTimeAsync(20_000)
  return answer
}
