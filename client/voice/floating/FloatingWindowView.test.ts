// @vitest-environment happy-dom
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import type { FloatingMember } from '@/shared/ipc/floatingPayload'
import FloatingWindowView from './FloatingWindowView.vue'

enableAutoUnmount(afterEach)

const member = (uid: number, more: Partial<FloatingMember> = {}): FloatingMember => ({
  id: `${uid}`,
  name: `成员${uid}`,
  role: '',
  onMic: true,
  ...more,
})

async function open(members?: FloatingMember[], query = '') {
  const bridge = installFakeAppBridge({
    role: 'floating',
    floating: {
      getSession: async () =>
        members
          ? {
              success: true,
              data: { kind: 'voice', roomId: 900, roomName: '', clubId: 0, members },
            }
          : { success: false, error: '无浮窗会话数据' },
    },
  })
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/floating', component: FloatingWindowView }],
  })
  await router.push(`/floating${query}`)
  const page = mount(FloatingWindowView, { global: { plugins: [router] } })
  await flushPromises()
  const rows = () => page.findAll('li')
  const texts = () => rows().map((row) => row.text())
  const loud = () =>
    rows()
      .filter((row) => !row.find('.opacity-40').exists())
      .map((row) => row.text())
  return { bridge, page, texts, loud }
}

test('only who sits on a seat of this room shows', async () => {
  const { bridge, page, texts } = await open([member(1), member(2, { onMic: false }), member(3)])
  expect(texts()).toEqual(['成成员1', '成成员3'])
  bridge.emit('floating', 'onMembersUpdated', { roomId: 901, members: [] })
  await flushPromises()
  expect(texts()).toHaveLength(2)
  bridge.emit('floating', 'onMembersUpdated', {
    roomId: 900,
    members: [member(4, { avatar: 'a.png' })],
  })
  await flushPromises()
  expect(texts()).toEqual(['成员4'])
  await page.get('img').trigger('error')
  expect(texts()).toEqual(['成成员4'])
})

test('who speaks now lights up, under whichever id the engine knows them', async () => {
  const { bridge, loud } = await open([member(1, { imUserId: 't_7' }), member(2), member(3)])
  const report = async (...volumes: [string, number][]) => {
    const userVolumes = volumes.map(([userId, volume]) => ({ userId, volume }))
    bridge.emit('trtc', 'onUserVolumes', { userVolumes, totalVolume: 0 })
    await flushPromises()
    return loud()
  }
  expect(await report(['7', 4], ['t_2', 3], ['', 90])).toEqual(['成成员1'])
  expect(await report(['dev_t_3', 60])).toEqual(['成成员3'])
  expect(await report()).toEqual([])
})

test.each([
  ['', 1],
  ['?roomId=0', 1],
  ['?roomId=900', 0],
])('without a session, opened with "%s", it closes itself %d times', async (query, times) => {
  const { bridge, texts } = await open(undefined, query)
  expect(bridge.window.closeFloating).toHaveBeenCalledTimes(times)
  bridge.emit('floating', 'onMembersUpdated', { roomId: 900, members: [member(1)] })
  await flushPromises()
  expect(texts()).toHaveLength(1 - times)
})
