// @vitest-environment happy-dom
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import type { ScreenShareState } from '@/shared/ipc/TrtcIpc'
import { idleScreenShareState } from '@/shared/trtc/idleState'
import ScreenSharePopupView from './ScreenSharePopupView.vue'

// Opens the popup page through a real router with an in-memory history, feeds it share states
// through the fake bridge, and checks which views it attaches and when it asks to be closed. The
// state reaches the page in two ways, as an answer to its own question and as events, and the
// tests decide which comes first.
enableAutoUnmount(afterEach)

const withCameras = (...remoteCameraUserIds: string[]): ScreenShareState => ({
  ...idleScreenShareState,
  phase: 'sharing',
  ownerUserId: 't_1',
  remoteCameraUserIds,
})

async function open(query: string) {
  let answerState = (_state: ScreenShareState) => {}
  const bridge = installFakeAppBridge({
    role: 'screenSharePopup',
    trtc: {
      attachScreenShareView: async () => ({ success: true }),
      // Stays unanswered until the test calls `answerState`, so events can be sent before the
      // first state is known.
      getScreenShareState: () =>
        new Promise((resolve) => {
          answerState = resolve
        }),
    },
  })
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/screen-share-popup', component: ScreenSharePopupView }],
  })
  // The route must be in place before mounting, since the page takes the sharer and the room from
  // the query.
  await router.push(`/screen-share-popup?${query}`)
  const page = mount(ScreenSharePopupView, {
    global: { plugins: [router] },
    attachTo: document.body,
  })
  await flushPromises()
  const views = () =>
    bridge.trtc.attachScreenShareView.mock.calls.map(([{ elementId }]) => elementId)
  const hasCamera = () => page.find('#screen-share-popup-pip').exists()
  // `answerState` is handed out as it is now. The page must therefore have asked for the state by
  // the end of the flush above, or the caller gets the empty function.
  return { bridge, views, hasCamera, answerState }
}

test('the sharer’s camera comes and goes, and the window goes with the share', async () => {
  const { bridge, views, hasCamera, answerState } = await open(
    'userId=t_1&subRoomId=r&withCamera=1',
  )
  // `withCamera=1` alone does not attach the camera; the page waits until a state lists the
  // sharer.
  expect(views()).toEqual(['screen-share-popup-host'])
  bridge.emit('trtc', 'onScreenShareState', withCameras('t_1'))
  // An answer that comes after an event is out of date. It lists no camera, yet the camera from
  // the event must stay.
  answerState(withCameras())
  await flushPromises()
  expect(views()).toEqual(['screen-share-popup-host', 'screen-share-popup-pip'])
  expect(hasCamera()).toBe(true)

  // Somebody else's camera is on, the sharer's is not: the small view goes and the screen is left
  // attached.
  bridge.emit('trtc', 'onScreenShareState', withCameras('t_2'))
  await flushPromises()
  expect(bridge.trtc.detachScreenShareView.mock.calls).toEqual([['screen-share-popup-pip']])
  expect(hasCamera()).toBe(false)

  // That of an own share, which is none of this window's business.
  bridge.emit('trtc', 'onScreenShareState', { ...idleScreenShareState, phase: 'error' })
  expect(bridge.window.closeScreenSharePopup).not.toHaveBeenCalled()
  // Unlike an error, the idle phase means that the share is over.
  bridge.emit('trtc', 'onScreenShareState', idleScreenShareState)
  expect(bridge.window.closeScreenSharePopup).toHaveBeenCalled()
})

test('a share that ended while the window opened closes it', async () => {
  const { bridge, answerState } = await open('userId=t_1&subRoomId=r&local=1')
  // No event follows here, so the first answer alone must be enough to close the window.
  answerState(idleScreenShareState)
  await flushPromises()
  expect(bridge.window.closeScreenSharePopup).toHaveBeenCalled()
})

test('without a sharer it closes itself', async () => {
  // `%20` decodes to a blank, which counts as no sharer even though the room is given.
  const { bridge, views } = await open('subRoomId=r&userId=%20')
  expect(bridge.window.closeScreenSharePopup).toHaveBeenCalledTimes(1)
  // Nothing was attached before closing.
  expect(views()).toEqual([])
})
