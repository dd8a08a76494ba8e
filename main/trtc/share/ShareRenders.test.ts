/*
 * Attaches views through the share's public method and looks at the first message or the error
 * that a page would get. The cases cover who may see a screen or camera in the main room, and
 * which sub room and user a view must name. A fake port collects the messages, so no Electron
 * window is needed.
 */
import type { MessagePortMain } from 'electron'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ScreenShareRenderAttach } from '@/shared/ipc/TrtcIpc'
import { errorText } from '@/shared/utils/errorText'
import { pass, screenRequest, sharingEngine } from '../testing/sharingEngine'

vi.mock('../../ipc/broadcast')

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type Engine = Awaited<ReturnType<typeof sharingEngine>>

/** The first word that a page hears on its port. */
function attach({ share }: Engine, view: ScreenShareRenderAttach): string {
  const told: { type: string; error?: string }[] = []
  const port = { on() {}, start() {}, close() {}, postMessage: told.push.bind(told) }
  try {
    share.attachScreenShareView(view, port as unknown as MessagePortMain)
  } catch (error) {
    return errorText(error)
  }
  // An error sent over the port wins over the message type; a refusal that was thrown has been
  // returned above.
  return told[0]?.error ?? told[0]?.type ?? ''
}

const own = { userId: 't_1001', local: true }
const other = { userId: 't_2', local: false }
const camera = { streamType: 0 } as const

test('pages see shares and cameras of the main room while these run', async () => {
  const engine = await sharingEngine()
  const { share, main } = engine
  const look = () =>
    [own, { ...own, ...camera }, other, { ...other, ...camera }].map((view) => attach(engine, view))
  // Nothing runs yet, so each of the four views is refused with a reason of its own.
  expect(look()).toEqual([
    '本地屏享已结束',
    '本地摄像头流未启动',
    '远端屏享已结束',
    '远端摄像头流不可用',
  ])
  await share.startScreenShare(screenRequest)
  share.startCameraPublish()
  main.say('onUserVideoAvailable', { userId: 't_2', available: true })
  // Three of the views now have a stream. The third stays refused because t_2 has turned on a
  // camera but shares no screen.
  expect(look()).toEqual(['ready', 'ready', '远端屏享已结束', 'ready'])
  // A local view under somebody else's id is refused even while the own share runs.
  expect(attach(engine, { ...own, userId: 't_2' })).toBe('本地屏享已结束')

  await share.stopScreenShare()
  // With several sharers allowed, t_3 and t_2 both announce a screen. Attaching to t_2 is accepted
  // and makes him the owner.
  share.setScreenShareMode(true)
  for (const userId of ['t_3', 't_2'])
    main.say('onUserSubStreamAvailable', { userId, available: 1 })
  expect(attach(engine, other)).toBe('ready')
  expect(share.getScreenShareState().ownerUserId).toBe('t_2')
})

test('a view of a sub room counts only for the room that is entered', async () => {
  const engine = await sharingEngine()
  const { share, subs } = engine
  const there = { subRoomId: 'share-1' }
  const gone = '屏享子房间会话不存在或已切换'
  expect(attach(engine, { ...own, ...there })).toBe(gone)
  // Not awaited, so publishing in share-1 and watching share-2 are set up side by side and given
  // 100 ms together.
  share.startScreenShare({ ...screenRequest, ...there })
  share.setScreenShareViewTarget({ subRoomId: 'share-2', trtcUserId: 't_2' })
  await pass(100)
  expect(attach(engine, { ...own, ...there })).toBe('ready')
  // Being in share-1 as publisher doesn't open it for remote views: those are held against the
  // watched room, share-2.
  expect(attach(engine, { ...other, ...there })).toBe(gone)
  expect(attach(engine, { ...other, subRoomId: 'share-2' })).toBe('ready')
  expect(attach(engine, { userId: 't_3', local: false, subRoomId: 'share-2' })).toBe(
    '观看目标已切换，请重试',
  )
  const bound = subs().map((sub) => [
    sub.callsOf('setLocalVideoBuffer').length,
    sub.callsOf('setRemoteVideoBuffer').length,
  ])
  // The first sub instance feeds the local buffer and the second the remote one, so neither
  // pipeline draws from the other's room.
  expect(bound).toEqual([
    [1, 0],
    [0, 2],
  ])
})
