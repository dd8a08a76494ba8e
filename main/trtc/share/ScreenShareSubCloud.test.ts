import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SdkInstance } from '../sdk/contract'
import { fakeSdk } from '../testing/fakeSdk'
import { ScreenShareSubCloud } from './ScreenShareSubCloud'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const roomOf = (strRoomId: string) => ({
  sdkAppId: 1400,
  userId: 't_1',
  userSig: 'signature',
  roomId: 0,
  strRoomId,
  scene: 3,
})

/** A sub cloud, and what was done to its instances: "1 enterRoom a" is the first one's entry. */
function watched(own: Partial<SdkInstance> = {}) {
  const course: string[] = []
  let made = 0
  const sub = new ScreenShareSubCloud('publisher', () => {
    const number = ++made
    const sdk = fakeSdk({
      enterRoom({ strRoomId }) {
        course.push(`${number} enter ${strRoomId}`)
        setTimeout(() => sdk.say('onEnterRoom', { result: 20 }), 100)
      },
      exitRoom() {
        course.push(`${number} exit`)
        setTimeout(() => {
          course.push(`${number} left`)
          sdk.say('onExitRoom')
        }, 1500)
      },
      destroy: () => void course.push(`${number} destroy`),
      ...own,
    })
    return sdk.instance
  })
  return { sub, course }
}

test('entries and exits take turns, however fast they are asked for', async () => {
  const { sub, course } = watched()
  const answers = [
    sub.enter(roomOf('a')),
    sub.enter(roomOf('a')),
    sub.enter(roomOf('b')),
    sub.leaveRoomKeepInstance('paused'),
    sub.enter(roomOf('c')),
  ]
  await vi.runAllTimersAsync()
  const flushed = sub.flush('over')
  const next = sub.enter(roomOf('c'))
  await vi.runAllTimersAsync()
  await flushed
  expect(await Promise.all([...answers, next])).toEqual([
    { ok: true },
    { ok: true },
    { ok: true },
    undefined,
    { ok: true },
    { ok: true },
  ])
  expect(course).toEqual([
    '1 enter a',
    '1 exit',
    '1 left',
    '1 enter b',
    '1 exit',
    '1 left',
    '1 enter c',
    '1 exit',
    '1 left',
    '1 destroy',
    '2 enter c',
  ])
})

test('an ending answers entries that are on their way, and those that wait for them', async () => {
  const { sub, course } = watched({ enterRoom: () => {} })
  const first = sub.enter(roomOf('a'))
  const second = sub.enter(roomOf('b'))
  await vi.advanceTimersByTimeAsync(10)
  await sub.flush('over')
  expect(await first).toEqual({ ok: false, error: '屏享子房间进房失败或超时：a' })
  expect(await second).toEqual({ ok: false, error: '屏享子房间进房失败或超时：b' })
  expect(course).toEqual(['1 destroy'])
  expect(sub.active).toBe(false)
})

test.each<[string, Partial<SdkInstance>]>([
  ['never answered', { enterRoom: () => {} }],
  [
    'refused by the SDK',
    {
      enterRoom: () => {
        throw new Error('no')
      },
    },
  ],
])('an entry that is %s leaves no instance behind', async (_case, own) => {
  const { sub, course } = watched(own)
  const entry = sub.enter(roomOf('a'))
  await vi.advanceTimersByTimeAsync(5000)
  expect(await entry).toEqual({ ok: false, error: '屏享子房间进房失败或超时：a' })
  expect(course).toEqual(['1 destroy'])
})

test('an instance that was given up can not answer for the next one', async () => {
  const made: ReturnType<typeof fakeSdk>[] = []
  const sub = new ScreenShareSubCloud('viewer', () => {
    made.push(fakeSdk())
    return made.at(-1)?.instance ?? {}
  })
  for (const _attempt of [1, 2]) {
    const entry = sub.enter(roomOf('a'))
    await vi.advanceTimersByTimeAsync(4000)
    if (made.length === 2) made[0]?.say('onEnterRoom', { result: 20 })
    await vi.advanceTimersByTimeAsync(1000)
    expect(await entry).toMatchObject({ ok: false })
  }
})

test('a room that the server closed is entered anew', async () => {
  const sdk = fakeSdk({ enterRoom: () => setTimeout(() => sdk.say('onEnterRoom', { result: 1 })) })
  const sub = new ScreenShareSubCloud('publisher', () => sdk.instance)
  const heard: string[] = []
  sub.onEvent = (name) => heard.push(name)
  for (const entries of [1, 2]) {
    const entry = sub.enter(roomOf('a'))
    await vi.advanceTimersByTimeAsync(10)
    expect(await entry).toEqual({ ok: true })
    expect(sdk.callsOf('enterRoom')).toHaveLength(entries)
    sdk.say('onExitRoom', { reason: 2 })
  }
  expect(heard).toEqual(['onEnterRoom', 'onExitRoom', 'onEnterRoom', 'onExitRoom'])
})
