// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import MainRouteView from './MainRouteView.vue'

const page = (name: string) => defineComponent({ name, render: () => h('input') })

test('the home pages keep what was typed, every other page starts anew', async () => {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component: page('HomeView') },
      { path: '/wallet', component: page('WalletView') },
      { path: '/clubs/:clubId', component: async () => page('ClubHomeView') },
    ],
  })
  const view = mount(MainRouteView, { global: { plugins: [router] } })
  const show = async (path: string) => {
    await router.push(path)
    await flushPromises()
    return view.find('input').element
  }

  for (const path of ['/', '/wallet', '/clubs/1']) (await show(path)).value = path
  expect((await show('/clubs/2')).value).toBe('/clubs/1')
  expect((await show('/')).value).toBe('/')
  expect((await show('/wallet')).value).toBe('')
})
