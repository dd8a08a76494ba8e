// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import FrameAvatar from './FrameAvatar.vue'
import { defaultAvatarUrl } from './pictures'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test('a picture that keeps failing is tried after 5, 30 and 120 s, then no more', async () => {
  const avatar = mount(FrameAvatar, { props: { src: 'https://pictures/lost.png' } })
  const shown = () => avatar.find('img').attributes('src')

  for (const delay of [5_000, 30_000, 120_000]) {
    await avatar.find('img').trigger('error')
    expect(shown()).toBe(defaultAvatarUrl)
    // The default picture loads meanwhile, which says nothing about the lost one.
    await avatar.find('img').trigger('load')
    await vi.advanceTimersByTimeAsync(delay - 1)
    expect(shown()).toBe(defaultAvatarUrl)
    await vi.advanceTimersByTimeAsync(1)
    expect(shown()).toBe('https://pictures/lost.png')
  }
  await avatar.find('img').trigger('error')
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(shown()).toBe(defaultAvatarUrl)
  expect(avatar.emitted('avatarError')).toHaveLength(4)

  await avatar.setProps({ src: 'https://pictures/new.png' })
  expect(shown()).toBe('https://pictures/new.png')
})

test('the default picture never counts as a failure', async () => {
  const avatar = mount(FrameAvatar, { props: { src: '  ' } })
  await avatar.find('img').trigger('error')
  expect(avatar.emitted('avatarError')).toBeUndefined()
  expect(avatar.find('img').attributes('src')).toBe(defaultAvatarUrl)
})

test.each([
  [{ animated: true, frameStaticSrc: 'still', frameAnimatedSrc: 'moving' }, 'moving'],
  [{ animated: false, frameStaticSrc: 'still', frameAnimatedSrc: 'moving' }, 'still'],
  [{ animated: true, frameStaticSrc: 'still' }, 'still'],
  [{ animated: false, frameAnimatedSrc: 'moving' }, undefined],
])('of the frames %o, %s is drawn', (props, drawn) => {
  const pictures = mount(FrameAvatar, { props }).findAll('img')
  expect(pictures[1]?.attributes('src')).toBe(drawn)
})
