import { expect, test, vi } from 'vitest'
import { quitImGroup } from '@/client/core/im/client'
import type { VoiceRoomLeaveEvent } from '@/client/voice/session/voiceRoomSession'
import { holdRoomGroup } from './feedRegistry'

const { leaveListeners } = vi.hoisted(() => ({
  leaveListeners: [] as ((event: VoiceRoomLeaveEvent) => void)[],
}))
vi.mock('@/client/core/im/client', () => ({ quitImGroup: vi.fn(async () => {}) }))
vi.mock('@/client/voice/session/voiceRoomSession', () => ({
  onVoiceRoomLeave: (listener: (event: VoiceRoomLeaveEvent) => void) => {
    leaveListeners.push(listener)
  },
}))

const leaveRoom = (roomId: number) => {
  for (const tell of leaveListeners) tell({ targetId: '31', roomId, kind: 'voice' })
}
const quits = () => vi.mocked(quitImGroup).mock.calls.splice(0).flat()

test('a screen that lets go of its room quits the group, once', async () => {
  const release = holdRoomGroup('g1', { roomId: 1, silence: vi.fn() })
  leaveRoom(2)
  expect(quits()).toEqual([])
  await release()
  leaveRoom(1)
  expect(quits()).toEqual(['g1'])
})

test('a floated room keeps its group until it is left', async () => {
  const floated = vi.fn()
  const release = holdRoomGroup('g1', { roomId: 1, silence: floated })
  const returned = vi.fn()
  holdRoomGroup('g1', { roomId: 1, silence: returned })
  expect(floated).toHaveBeenCalledOnce()
  await release()
  expect(quits()).toEqual([])

  leaveRoom(1)
  expect(returned).toHaveBeenCalledOnce()
  expect(quits()).toEqual(['g1'])
})
