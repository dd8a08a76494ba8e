import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { normalizeMicState } from '@/client/core/api/voiceRecords'
import { usePreferences } from '@/client/core/preferences/preferences'
import { sessionHooks } from './hooks'
import {
  applyMicState,
  applyOptimisticSelfOffMic,
  askForSeat,
  clearOptimisticMicState,
  isSelfOnMic,
  setMicGraceRefreshHandler,
} from './micState'
import { getCurrentVoiceRoomSession, setCurrentVoiceRoomSession } from './state'
import { tellWhyLeft } from './tellWhyLeft'
import { voiceRoom } from './testing/voiceRoom'

vi.mock('@/client/core/api/voice')
vi.mock('./tellWhyLeft')

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  setCurrentVoiceRoomSession(
    voiceRoom({ roomInfo: { max_mic: 8 }, joinResult: { user_id: 'dev_t_7' } }),
  )
})
afterEach(() => {
  clearOptimisticMicState()
  vi.useRealTimers()
})

test.each([
  [{ on_mic: [{ im_user_id: 't_7' }] }, true],
  [{ on_mic: [{ uid: 7 }] }, true],
  [{ on_mic: [{ uid: 8 }], self_on_mic: '1' }, true],
  [{ on_mic: [{ uid: 8 }] }, false],
  [{ on_mic: [], self_on_mic: 1 }, false],
])('with %j the user sits on a seat: %s', (state, isSeated) => {
  expect(isSelfOnMic(normalizeMicState(state))).toBe(isSeated)
})

const seats = (...uids: number[]) =>
  normalizeMicState({ on_mic: uids.map((uid) => ({ uid })), self_on_mic: uids.includes(7) ? 1 : 0 })
const seated = (state = getCurrentVoiceRoomSession()?.micState) =>
  state?.on_mic.map(({ uid }) => uid)

test('for 3 s after standing up the user isn’t seated, whatever the server says; then it is asked', () => {
  const refresh = vi.fn()
  setMicGraceRefreshHandler(refresh)
  applyMicState(seats(7, 8))
  expect(seated(applyOptimisticSelfOffMic())).toEqual([8])
  vi.advanceTimersByTime(2999)
  expect(applyMicState(seats(7, 8))).toMatchObject({ self_on_mic: 0, on_mic: [{ uid: 8 }] })
  expect(refresh).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(refresh).toHaveBeenCalledOnce()
  expect(seated(applyMicState(seats(7, 8)))).toEqual([7, 8])
})

test.each(['screen', 'keeper'])(
  'the %s asks again about a seat that the server has lost',
  (who) => {
    const refresh = vi.fn()
    const keeper = { stop() {}, refresh }
    sessionHooks.voiceRoomKeeper = who === 'keeper' ? keeper : { ...keeper, refresh: vi.fn() }
    setMicGraceRefreshHandler(who === 'screen' ? refresh : null)
    applyMicState(seats(7, 8))
    expect(seated(applyMicState(seats(8)))).toEqual([8, 7])
    vi.advanceTimersByTime(2999)
    expect(seated(applyMicState(seats(8, 9)))).toEqual([8, 9, 7])
    expect(refresh).not.toHaveBeenCalled()
    vi.advanceTimersByTime(1)
    expect(refresh).toHaveBeenCalledOnce()
    // That answer got lost.
    vi.advanceTimersByTime(3000)
    expect(refresh).toHaveBeenCalledTimes(2)
    expect(seated(applyMicState(seats(8)))).toEqual([8])
    expect(seated()).toEqual([8])
    vi.advanceTimersByTime(9000)
    expect(refresh).toHaveBeenCalledTimes(2)
  },
)

test.each([
  ['nobody asked for', 'free', undefined, true],
  ['the user asked for', 'free', 1000, false],
  ['the user asked for long ago', 'free', 60_000, true],
  ['others allowed while the user was elsewhere', 'host', 1000, true],
])('on a seat that %s he is silent: %s', (_, mode, askedBefore, isHushed) => {
  vi.mocked(tellWhyLeft).mockClear()
  usePreferences().patch({ voice: { inputMode: 'free' } })
  applyMicState(normalizeMicState({ mode }))
  if (askedBefore) {
    void askForSeat(900)
    vi.advanceTimersByTime(askedBefore)
  }
  applyMicState({ ...seats(7), mode })
  const { isHushed: isSilent, preferences, patch } = usePreferences()
  expect([isSilent, preferences.voice.micEnabled]).toEqual([isHushed, !isHushed])
  expect(tellWhyLeft).toHaveBeenCalledTimes(Number(isHushed))
  patch({ voice: { micEnabled: true } })
  expect(usePreferences().preferences.voice.micEnabled).toBe(true)
})

test('whoever is taken off his seat is told, and nobody who stands up', () => {
  const notices = () => vi.mocked(tellWhyLeft).mock.calls.splice(0).length
  const loseSeat = () => {
    applyMicState(seats(8))
    vi.advanceTimersByTime(3000)
    applyMicState(seats(8))
  }
  void askForSeat(900)
  applyMicState(seats(7, 8))
  notices()
  loseSeat()
  expect(notices()).toBe(1)
  void askForSeat(900)
  applyMicState(seats(7, 8))
  applyOptimisticSelfOffMic()
  loseSeat()
  expect(notices()).toBe(0)
})

test.each([
  ['free', [false, false]],
  ['pushToTalk', [true, false]],
] as const)(
  'however often others seat whoever talks in the mode "%s", it opens nothing',
  (inputMode, heard) => {
    const voice = { inputMode, micEnabled: true, systemLoopback: true }
    usePreferences().patch({ voice })
    for (const _time of [1, 2]) {
      applyMicState(seats(7))
      const { micEnabled, systemLoopback } = usePreferences().preferences.voice
      expect([micEnabled, systemLoopback]).toEqual(heard)
      applyOptimisticSelfOffMic()
      vi.advanceTimersByTime(3000)
    }
    void askForSeat(900)
    expect(usePreferences().preferences.voice).toMatchObject(voice)
  },
)

test('a seat that comes back is no longer in doubt, nor is one of a room that was left', () => {
  const refresh = vi.fn()
  setMicGraceRefreshHandler(refresh)
  for (const end of [() => applyMicState(seats(7)), clearOptimisticMicState]) {
    applyMicState(seats(7))
    applyMicState(seats(8))
    end()
    vi.advanceTimersByTime(3000)
  }
  expect(refresh).not.toHaveBeenCalled()
})

test('the room takes over the mode and the number of its seats', () => {
  applyMicState(normalizeMicState({ mode: 'host' }))
  applyMicState(normalizeMicState({ max_mic: 6 }))
  expect(getCurrentVoiceRoomSession()?.roomInfo).toEqual({ voice_mode: 'host', max_mic: '6' })
})
