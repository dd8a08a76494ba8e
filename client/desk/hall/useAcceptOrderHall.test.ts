import fc from 'fast-check'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { AcceptOrderHallOwner } from '@/client/core/hall/state'
import { useAcceptOrderHall } from './useAcceptOrderHall'

const { PLACE_ORDER, TALENT_HALL } = AcceptOrderHallOwner

const clubWithoutHall = 9

/** The messaging service, as far as it knows the user; each answer takes a moment. */
const service = vi.hoisted(() => ({
  groups: new Set<string>(),
  joins: [] as string[],
  listeners: {} as Record<string, ((data: never) => void)[]>,
  /** What a call waits for or fails with: one for a group, or for a club's "room-". */
  before: async (_name: string): Promise<void> => {},
}))

vi.mock('@/client/core/http/request', () => ({
  request: {
    get: async (_: string, { params }: { params: { club_id: number } }) => {
      await service.before(`room-${params.club_id}`)
      return params.club_id === clubWithoutHall ? null : { im_group_id: ` hall-${params.club_id} ` }
    },
  },
}))
vi.mock('@/client/core/im/client', () => ({
  ensureImLogin: async () => null,
  imStatusSnapshot: () => ({}),
  joinImGroup: async (group: string) => {
    service.joins.push(group)
    await service.before(group)
    service.groups.add(group)
  },
  quitImGroup: async (group: string) => {
    service.groups.delete(group)
  },
}))
vi.mock('@/client/core/im/events', () => {
  const on = (name: string) => (listener: (data: never) => void) => {
    service.listeners[name] = [...(service.listeners[name] ?? []), listener]
    return () => {
      service.listeners[name] = (service.listeners[name] ?? []).filter((one) => one !== listener)
    }
  }
  return {
    onImMessagesReceived: on('messages'),
    onImGroupListUpdated: on('groups'),
    onImConnectionChanged: on('connection'),
  }
})

const tell = (name: string, data: unknown) => {
  for (const listener of service.listeners[name] ?? []) listener(data as never)
}
/** A request is cancelled in a club's hall. */
function cancelIn(club: number, request_id = 1, from = 'administrator') {
  const signal = {
    type: 'voice_room_update',
    event: 'talent_order',
    data: { event: 'cancel', data: { request_id } },
  }
  const payload = { data: JSON.stringify(signal) }
  const message = { type: 'TIMCustomElem', from, payload }
  if (service.groups.has(`hall-${club}`)) tell('messages', [{ ...message, to: `hall-${club}` }])
}

let hall: ReturnType<typeof useAcceptOrderHall>
beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  hall = useAcceptOrderHall()
  service.joins = []
  service.before = async () => {}
})
afterEach(async () => {
  service.before = async () => {}
  await hall.leaveAcceptOrderRoom()
  await vi.runAllTimersAsync()
})

const delayCalls = (...names: string[]) => {
  service.before = async (name) => {
    if (names.includes(name)) await new Promise((resolve) => setTimeout(resolve, 1000))
  }
}
const refuse = (...groups: string[]) => {
  service.before = async (group) => {
    if (groups.includes(group)) throw new Error('网络异常')
  }
}

test('a look at another club takes no talent out of the own hall', async () => {
  const [onCancel, onOrderCancel] = [vi.fn(), vi.fn()]
  await hall.joinAcceptOrderRoom(1, TALENT_HALL, { onCancel })
  const visit = hall.joinAcceptOrderRoom(2, PLACE_ORDER, { onCancel: onOrderCancel })
  await vi.runAllTimersAsync()
  await visit
  cancelIn(2)
  expect([onCancel.mock.calls, onOrderCancel.mock.calls]).toEqual([[], [[1]]])

  await hall.unregisterAcceptOrderHandlers(PLACE_ORDER)
  await vi.advanceTimersByTimeAsync(1000)
  cancelIn(1)
  cancelIn(2)
  expect(onCancel).toHaveBeenCalledTimes(1)
  expect([...service.groups]).toEqual(['hall-1'])
})

test('a signal that a member of the hall has written counts for nothing, and is logged once', async () => {
  const { log } = installFakeAppBridge()
  const onCancel = vi.fn()
  await hall.joinAcceptOrderRoom(1, TALENT_HALL, { onCancel })
  log.write.mockClear()
  for (const from of ['t_8', 't_8', 'administrator']) cancelIn(1, 1, from)
  expect(onCancel).toHaveBeenCalledTimes(1)
  expect(log.write.mock.calls.map(([, , , meta]) => meta)).toEqual([{ from: 't_8' }])
})

test('a hall that was quit for one that refuses is joined anew', async () => {
  const onCancel = vi.fn()
  await hall.joinAcceptOrderRoom(1, TALENT_HALL, {})
  refuse('hall-2')
  const refused = expect(hall.joinAcceptOrderRoom(2, TALENT_HALL, {})).rejects.toThrow('网络异常')
  await vi.advanceTimersByTimeAsync(1500)
  await refused
  expect(hall.joinError.value).toBe('网络异常')

  service.joins = []
  await hall.joinAcceptOrderRoom(1, TALENT_HALL, { onCancel })
  expect(service.joins).toEqual(['hall-1'])
  cancelIn(1)
  expect(onCancel).toHaveBeenCalled()
})

test('a club without a hall says so', async () => {
  const joined = hall.joinAcceptOrderRoom(clubWithoutHall, TALENT_HALL, {})
  await expect(joined).rejects.toThrow('接单大厅未配置')
})

test.each(['room-1', 'hall-1'])(
  'whoever goes while %s is asked for is in no hall',
  async (asked) => {
    delayCalls(asked)
    const joined = hall.joinAcceptOrderRoom(1, TALENT_HALL, {})
    await vi.advanceTimersByTimeAsync(0)
    await hall.unregisterAcceptOrderHandlers(TALENT_HALL)
    await vi.runAllTimersAsync()
    await joined
    expect([hall.hallConnectionState.value, service.groups.size]).toEqual(['idle', 0])
    expect(service.joins).toEqual(asked === 'room-1' ? [] : ['hall-1'])
  },
)

test('a renewal that is answered after the last owner has gone brings nobody back', async () => {
  await hall.joinAcceptOrderRoom(1, TALENT_HALL, {})
  delayCalls('hall-1')
  tell('connection', { status: 'online' })
  await vi.advanceTimersByTimeAsync(0)
  await hall.unregisterAcceptOrderHandlers(TALENT_HALL)
  await vi.runAllTimersAsync()
  expect([hall.hallConnectionState.value, service.groups.size]).toEqual(['idle', 0])
})

const joinsWithin = async (minutes: number, action = () => {}) => {
  service.joins = []
  action()
  await vi.advanceTimersByTimeAsync(minutes * 60_000)
  return service.joins.length
}

test('a hall that refuses is tried ever less often, as long as somebody wants it', async () => {
  refuse('hall-1')
  const onCancel = vi.fn()
  const onRecovered = vi.fn()
  const end = hall.onMembershipRecovered(onRecovered)
  const refused = expect(hall.joinAcceptOrderRoom(1, TALENT_HALL, { onCancel })).rejects.toThrow()
  expect(await joinsWithin(10)).toBeGreaterThan(5)
  await refused
  expect(hall.hallConnectionState.value).toBe('degraded')
  expect(await joinsWithin(60)).toBeLessThan(30)

  refuse()
  await joinsWithin(5)
  cancelIn(1)
  expect([onCancel.mock.calls.length, onRecovered.mock.calls.length]).toEqual([1, 1])
  expect(await joinsWithin(60)).toBe(0)

  refuse('hall-1')
  expect(await joinsWithin(1, () => tell('groups', { groupIDs: [] }))).toBeGreaterThan(2)
  await hall.unregisterAcceptOrderHandlers(TALENT_HALL)
  expect(await joinsWithin(60)).toBe(0)
  end()
})

test('a renewal holds for a minute', async () => {
  await hall.joinAcceptOrderRoom(1, TALENT_HALL, {})
  const backOnline = () => tell('connection', { status: 'online' })
  expect(await joinsWithin(0.9, backOnline)).toBe(1)
  expect(await joinsWithin(0.1, backOnline)).toBe(0)
  expect(await joinsWithin(0.1, backOnline)).toBe(1)
})

test('whatever owners do, the user ends in the one hall that somebody wants', async () => {
  const step = fc.record({
    owner: fc.constantFrom(PLACE_ORDER, TALENT_HALL),
    club: fc.integer({ min: 0, max: 2 }),
    pause: fc.integer({ min: 0, max: 600 }),
  })
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 12 }), async (steps) => {
      service.before = () => new Promise((resolve) => setTimeout(resolve, 50))
      const wanted = new Map<string, number>()
      for (const { owner, club, pause } of steps) {
        if (club) void hall.joinAcceptOrderRoom(club, owner, {})
        else void hall.unregisterAcceptOrderHandlers(owner)
        if (club) wanted.set(owner, club)
        else wanted.delete(owner)
        await vi.advanceTimersByTimeAsync(pause)
      }
      await vi.runAllTimersAsync()
      const joined = [...service.groups]
      expect(joined).toEqual(wanted.size ? [hall.activeGroupId.value] : [])
      expect(hall.hallConnectionState.value).toBe(wanted.size ? 'online' : 'idle')
      if (wanted.size) expect([...wanted.values()]).toContain(hall.activeClubId.value)
      await hall.leaveAcceptOrderRoom()
    }),
    { numRuns: 2000 },
  )
})
