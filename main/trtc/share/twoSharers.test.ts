/*
 * Puts two users into one room, both joined through the connection that is set before each test,
 * and compares what each runtime reports about the screen share. Time is faked, so nothing that
 * waits on a timer moves until settled or pass advances the clock. Each test begins shares, lets
 * time pass, compares both states, stops the share and checks that both sides are idle again, then
 * logs both runtimes out.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TrtcRole } from '@/shared/ipc/TrtcIpc'
import { inProcess, service, TrtcCloud } from '@/standins/trtc-sdk'
import { TrtcRuntime } from '../TrtcRuntime'
import { pass } from '../testing/sharingEngine'
import { room, settled } from '../testing/testEngine'

vi.mock('../../ipc/broadcast')

beforeEach(() => {
  vi.useFakeTimers()
  service.connect = inProcess()
})
afterEach(() => void vi.useRealTimers())

async function join(userId: string) {
  const runtime = new TrtcRuntime(() => new TrtcCloud())
  await settled(runtime.enterRoom({ ...room, userId, role: TrtcRole.ANCHOR }))
  return runtime
}

/**
 * The sources are listed first because the id to share comes from that list; place is spread last,
 * so it can add a sub room or override the resolution.
 */
function startSharing(share: TrtcRuntime['screenShare'], place = {}) {
  const [source] = share.getScreenCaptureSources().sources
  return share.startScreenShare({ sourceId: source?.id ?? '', resolution: '1080p', ...place })
}

test('of two who share at the same moment, one stays and the other sees him', async () => {
  // Ids are compared as texts: as numbers the other one would stay, or both, or none.
  const runtimes = [await join('t_2'), await join('t_10')]
  const shares = runtimes.map(({ screenShare }) => screenShare)
  // map has called both starts before the first await, so they overlap. Both succeed at first; who
  // stays is checked later.
  for (const start of shares.map((share) => startSharing(share))) {
    expect(await start).toMatchObject({ success: true })
  }
  // As text 't_10' sorts before 't_2', since '1' comes before '2', so t_10 stays the owner.
  await pass(5000)
  expect(shares.map((share) => share.getScreenShareState())).toMatchObject([
    { phase: 'sharing', ownerUserId: 't_10', local: false },
    { phase: 'sharing', ownerUserId: 't_10', local: true, quality: { phase: 'confirmed' } },
  ])

  // shares[1] belongs to t_10, the owner; his stop has to clear the other's view too.
  await shares[1]?.stopScreenShare()
  await pass(100)
  expect(shares.map((share) => share.getScreenShareState().phase)).toEqual(['idle', 'idle'])
  await Promise.all(runtimes.map((runtime) => settled(runtime.logout())))
})

test('a share in a room of its own is watched, pauses and goes on in the same room', async () => {
  const runtimes = [await join('t_1'), await join('t_2')]
  const [sharer, watcher] = runtimes.map(({ screenShare }) => screenShare)
  const subRoomId = 'share-1'
  // The second round reuses the sub room's id, so it fails if the first leaves either side stuck.
  for (const _round of [1, 2]) {
    const start = sharer && startSharing(sharer, { subRoomId })
    // Not awaited yet: what start and watch wait for on a timer can only come during pass.
    const watch = watcher?.setScreenShareViewTarget({ subRoomId, trtcUserId: 't_1' })
    await pass(500)
    expect(await start).toMatchObject({ success: true, state: { phase: 'sharing', local: true } })
    expect(await watch).toEqual({ success: true })
    expect(watcher?.getScreenShareState()).toMatchObject({ phase: 'sharing', ownerUserId: 't_1' })

    await sharer?.stopScreenShare(true)
    await pass(4000)
    expect(sharer?.getScreenShareState().phase).toBe('idle')
    expect(watcher?.getScreenShareState().phase).toBe('idle')
  }
  await Promise.all(runtimes.map((runtime) => settled(runtime.logout())))
})
