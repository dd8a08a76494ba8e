// @vitest-environment happy-dom
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import type { ShareCard } from '../api/records'
import RoomScreenShareCardBar from './RoomScreenShareCardBar.vue'

// Mounts the card bar with fake timers and a fake bridge, then reads the cover images back to see
// which share gets live frames. The unmount after every test also ends whatever polling the bar
// still runs.
enableAutoUnmount(afterEach)
beforeEach(() => {
  vi.useFakeTimers()
  installFakeAppBridge()
})
afterEach(() => void vi.useRealTimers())

/**
 * The name doubles as session id, owner name and picture file, so `other.png` in an assertion
 * means the plain thumbnail of `other`.
 */
const card = (name: string, more: Partial<ShareCard> = {}): ShareCard => ({
  sessionId: name,
  ownerIm: `t_${name}`,
  ownerName: name,
  ownerAvatar: '',
  viewersCount: 1,
  thumbnailUrl: `${name}.png`,
  isSelf: false,
  isStreaming: true,
  ...more,
})
const own = card('own', { isSelf: true })

function open(props: Partial<InstanceType<typeof RoomScreenShareCardBar>['$props']>) {
  // A test that passes its own `getPreviewFrame` overrides this one, since `props` are spread
  // last. The mock returned from here then sees no calls.
  const getPreviewFrame = vi.fn(async (): Promise<string | null> => 'data:frame')
  const bar = mount(RoomScreenShareCardBar, {
    props: { cards: [own, card('other')], getPreviewFrame, ...props },
    global: { plugins: [createPinia()] },
  })
  // In card order, and direct `img` children only, so index 0 is the cover of `own`.
  const covers = () => bar.findAll('.aspect-video > img').map((cover) => cover.attributes('src'))
  const button = (name: string) => bar.get(`[aria-label="${name}"]`)
  return { bar, getPreviewFrame, covers, button }
}

test('only the share that the user watches or runs gets a new picture each second', async () => {
  const { bar, getPreviewFrame, covers } = open({ previewSessionId: 'other' })
  // Being the preview session is not enough for somebody else's share: it must also be the one
  // that is viewed.
  await vi.advanceTimersByTimeAsync(3000)
  expect(getPreviewFrame).not.toHaveBeenCalled()

  await bar.setProps({ currentViewSessionId: 'other' })
  await vi.advanceTimersByTimeAsync(2000)
  // One frame at once, then one after 1000 ms and one after 2000 ms.
  expect(getPreviewFrame).toHaveBeenCalledTimes(3)
  expect(covers()).toEqual(['own.png', 'data:frame'])

  await bar.setProps({ cards: [own, card('other', { isStreaming: false })] })
  await vi.advanceTimersByTimeAsync(3000)
  expect(getPreviewFrame).toHaveBeenCalledTimes(3)
  // A paused stream keeps its last frame. Once its card has gone and come back, the frame is
  // forgotten and the thumbnail shows again.
  expect(covers()).toEqual(['own.png', 'data:frame'])

  await bar.setProps({ cards: [own] })
  await bar.setProps({ cards: [own, card('other', { isStreaming: false })] })
  expect(covers()).toEqual(['own.png', 'other.png'])
})

test('a picture that comes late belongs to no other share', async () => {
  let answer = (_frame: string) => {}
  const getPreviewFrame = vi.fn(
    () =>
      new Promise<string>((resolve) => {
        answer = resolve
      }),
  )
  const { bar, covers } = open({
    getPreviewFrame,
    previewSessionId: 'other',
    currentViewSessionId: 'other',
  })
  await vi.advanceTimersByTimeAsync(5000)
  // Five seconds pass with the first request unanswered, and no second one is sent on top of it.
  expect(getPreviewFrame).toHaveBeenCalledTimes(1)
  await bar.setProps({ previewSessionId: 'own', currentViewSessionId: '' })
  // Resolves the request made for `other` when `own` is already the preview. The frame must land
  // on neither card.
  answer('data:late')
  await vi.advanceTimersByTimeAsync(0)
  expect(covers()).toEqual(['own.png', 'other.png'])
})

test('the own preview rests until the card is pressed', async () => {
  const { bar, getPreviewFrame, covers, button } = open({ previewSessionId: 'own' })
  await vi.advanceTimersByTimeAsync(0)
  expect(covers()).toEqual(['data:frame', 'other.png'])
  await button('暂停预览').trigger('click')
  await vi.advanceTimersByTimeAsync(3000)
  // The single call is the one from before the pause; three seconds of rest add none.
  expect(getPreviewFrame).toHaveBeenCalledTimes(1)
  expect(bar.text()).toContain('预览已暂停，分享仍在继续')

  await button('own').trigger('click')
  // The press fetches a frame straight away, without waiting for the next second, and still
  // reports the card as watched.
  expect(getPreviewFrame).toHaveBeenCalledTimes(2)
  expect(bar.emitted('watch')).toEqual([['own']])
  expect(bar.text()).not.toContain('预览已暂停，分享仍在继续')
})

test.each([
  ['a member', {}, []],
  ['a manager', { canManage: true }, ['other']],
])('%s is offered to end: %o', (_name, props, expected) => {
  const { bar } = open(props)
  const ending = bar
    .findAll('article')
    .filter((one) => one.find('[aria-label="强制解散房间"]').exists())
  // The own card offers no such button even to a manager.
  expect(ending.map((one) => one.get('.truncate').text())).toEqual(expected)
})
