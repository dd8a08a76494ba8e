// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, reactive, ref } from 'vue'
import { useRoute } from 'vue-router'
import { getOrderDetail } from '@/client/core/api/talentOrder'
import { useEnterOrderRoom } from '@/client/core/dialogs/useEnterOrderRoom'
import { showToast } from '@/client/core/http/toast'
import { useOrderRoomEntry } from './useOrderRoomEntry'

vi.mock('vue-router')
vi.mock('@/client/core/api/talentOrder')
vi.mock('@/client/core/dialogs/useEnterOrderRoom')
vi.mock('@/client/core/http/toast')

const successPage = '/clubs/1/self-order'
const route = reactive({ fullPath: '' })
const enterRoom = vi.fn()

beforeEach(() => {
  vi.useFakeTimers()
  // Calls are counted from zero in each test; the behaviour of `enterRoom` is set anew below.
  vi.clearAllMocks()
  route.fullPath = successPage
  // Moves the route as well, because the code under test judges success by the path and not by the
  // answer.
  enterRoom.mockImplementation(async () => {
    route.fullPath = '/order-rooms/8'
    return true
  })
  vi.mocked(useRoute).mockReturnValue(route as ReturnType<typeof useRoute>)
  vi.mocked(useEnterOrderRoom).mockReturnValue({ enterRoom, entering: ref(false) })
})
afterEach(() => {
  vi.useRealTimers()
})

/** An order whose room is there after so many seconds; before, the server sometimes fails. */
function openStep(roomAfterSeconds: number, orderNo = 'LM1') {
  const start = Date.now()
  vi.mocked(getOrderDetail).mockImplementation(async () => {
    const seconds = (Date.now() - start) / 1000
    if (seconds === 1.5) throw new Error('offline')
    return { room_id: seconds >= roomAfterSeconds ? 8 : 0 }
  })
  // Stopping the scope stands for leaving the page. `reactive` unwraps the refs, so tests read
  // `step.hint` directly.
  const scope = effectScope()
  const step = scope.run(() => reactive(useOrderRoomEntry(orderNo)))
  if (!step) throw new Error('No step')
  return { step, leave: () => scope.stop() }
}
/**
 * The async variant also lets promises settle between timers.
 */
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

// Entry comes at the later of countdown and room: a room after 3 s waits for the 5 s to run out,
// one after 9 s is entered at 9.
test.each([
  [3, 5],
  [9, 9],
])('with a room after %d s the customer is in it after %d s', async (room, entry) => {
  openStep(room)
  await pass(entry - 0.1)
  expect(enterRoom).not.toHaveBeenCalled()
  await pass(20)
  expect(enterRoom).toHaveBeenCalledExactlyOnceWith({ roomId: 8, orderNo: 'LM1' })
})

test('the words tell how far it is', async () => {
  const { step } = openStep(3)
  const words = () => [step.hint, step.buttonText]
  expect(words()).toEqual(['正在等待房间创建，准备好后将自动进入', '进入房间 (5s)'])
  // Not awaited, since the room is still 3 s away; the button's words change before the first
  // wait.
  void step.enter()
  expect(step.buttonText).toBe('房间准备中...')
  let decline = (_answer: boolean) => {}
  // Holds the entry open so that the words during it can be read. The route doesn't move, so the
  // customer counts as having stayed.
  enterRoom.mockReturnValue(
    new Promise((resolve) => {
      decline = resolve
    }),
  )
  await pass(3)
  expect(words()).toEqual(['即将自动进入语聊房', '进入房间'])
  decline(false)
  await pass(0)
  expect(words()).toEqual(['房间已准备好，可随时进入', '进入房间'])
})

test('a room that does not come is told once for each press', async () => {
  const { step } = openStep(Infinity)
  await pass(10)
  // The countdown has been waiting since 5 s, so this press joins it and adds no second message.
  void step.enter()
  expect(showToast).not.toHaveBeenCalled()
  await pass(10)
  expect(getOrderDetail).toHaveBeenCalledTimes(12)
  expect(showToast).toHaveBeenCalledExactlyOnceWith(step.hint, 'info')
  // The lookup has already ended without a room, so this press is answered straight away.
  await step.enter()
  expect(showToast).toHaveBeenCalledTimes(2)
  expect(enterRoom).not.toHaveBeenCalled()
})

test('whoever has left is not called back', async () => {
  const { leave } = openStep(9)
  // Leaves between the end of the countdown at 5 s and the room at 9 s, while an entry is waiting.
  await pass(7)
  leave()
  await pass(20)
  expect(enterRoom).not.toHaveBeenCalled()
  expect(showToast).not.toHaveBeenCalled()
})

test('a customer whom another room has held back can try again', async () => {
  const { step } = openStep(0)
  // Answers true without moving the route, which is how being held back looks; the next call moves
  // it again.
  enterRoom.mockResolvedValueOnce(true)
  await pass(6)
  expect(step.entered).toBe(false)
  await step.enter()
  expect([enterRoom.mock.calls.length, step.entered]).toEqual([2, true])
})

test('without an order nothing is looked up', async () => {
  // A blank order number starts no countdown, and a press does nothing either.
  const { step } = openStep(0, ' ')
  await pass(10)
  await step.enter()
  expect(getOrderDetail).not.toHaveBeenCalled()
  expect(showToast).not.toHaveBeenCalled()
})
