// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import { eventually } from '@/standins/eventually'
import { useChatScreenshot } from './useChatScreenshot'

vi.mock('@/client/core/http/toast')

let bridge: FakeAppBridge
let captured: File[]
let screenshot: ReturnType<typeof useChatScreenshot>
// Pinia and the bridge have to stand before the mount, because the composable looks for both as
// soon as it is called.
beforeEach(() => {
  vi.mocked(showToast).mockClear()
  setActivePinia(createPinia())
  bridge = installFakeAppBridge({ screenshot: { start: async () => ({ accepted: true }) } })
  captured = []
  mount(() => {
    screenshot = useChatScreenshot((image) => captured.push(image))
  })
})

/**
 * The id is made inside the composable, so it is read back from what the bridge was last given.
 * Answers have to carry it to be accepted.
 */
async function start() {
  await screenshot.startChatScreenshot(new MouseEvent('click', { shiftKey: true }))
  return bridge.screenshot.start.mock.lastCall?.[0].requestId ?? ''
}

test('only the own capture is taken, as a file of its kind', async () => {
  const requestId = await start()
  // Returns early, as the first capture is still under way; the bridge sees one call.
  await start()
  expect(bridge.screenshot.start).toHaveBeenCalledOnce()
  const done = { canceled: false, action: 'save', dataURL: 'data:image/JPEG;base64,aGk=' } as const
  // An answer under another id changes nothing: the own capture stays busy.
  bridge.emit('screenshot', 'onDone', { requestId: 'chat-1', ...done })
  expect(screenshot.busy.value).toBe(true)
  bridge.emit('screenshot', 'onDone', { requestId, ...done })
  // The data URL is decoded asynchronously, after the id has been released, so the file has to be
  // waited for.
  await eventually(() => expect(captured).toHaveLength(1))
  expect(captured[0]?.name).toMatch(/^screenshot-\d+\.png$/)
  // The type comes from the data URL, in lower case as File keeps it, and "aGk=" decodes to "hi".
  expect([captured[0]?.type, await captured[0]?.text()]).toEqual(['image/jpeg', 'hi'])
  expect(screenshot.busy.value).toBe(false)
})

// A canceled capture reports its own error, while a data URL that isn't of an image fails in
// decoding.
test.each([
  [{ canceled: true, error: '已有截图正在进行中' } as const, '已有截图正在进行中'],
  [
    { canceled: false, action: 'save', dataURL: 'data:text/html;base64,aGk=' } as const,
    '截图数据无效',
  ],
])('%o gives no file, and the user is told why', async (outcome, text) => {
  const requestId = await start()
  bridge.emit('screenshot', 'onDone', { requestId, ...outcome })
  await eventually(() => expect(showToast).toHaveBeenCalledWith(text, 'error'))
  expect([captured, screenshot.busy.value]).toEqual([[], false])
})

// Both a rejected start and a declined one must release the id, or the next start would return
// early and busy would stay true.
test('a capture that could not start can be tried again', async () => {
  bridge.screenshot.start.mockRejectedValueOnce(new Error(''))
  await start()
  expect(showToast).toHaveBeenCalledWith('截图启动失败', 'error')
  bridge.screenshot.start.mockResolvedValueOnce({ accepted: false })
  await start()
  expect(screenshot.busy.value).toBe(false)
})
