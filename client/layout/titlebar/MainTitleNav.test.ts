// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter, type RouteRecordRaw } from 'vue-router'
import { routes } from '@/client/start/routes'
import MainTitleNav from './MainTitleNav.vue'

/** The client's own route table, without its screens. */
const withoutScreens = (list: RouteRecordRaw[]): RouteRecordRaw[] =>
  list.map(({ path, name, meta, children = [] }) => ({
    path,
    name,
    meta,
    component: {},
    children: withoutScreens(children),
  }))

async function openAt(path: string) {
  const router = createRouter({ history: createMemoryHistory(), routes: withoutScreens(routes) })
  await router.push(path)
  const view = mount(MainTitleNav, { global: { plugins: [router] } })
  const click = async (selector: string) => {
    await view.get(selector).trigger('click')
    await flushPromises()
    return router.currentRoute.value.fullPath
  }
  return { view, click }
}

test.each([
  ['/wallet', '钱包', undefined, undefined],
  ['/activity', '首页', undefined, undefined],
  ['/clubs/7/notice', '公告', '返回首页', '/'],
  ['/clubs/7/users/3?from=channel', '俱乐部首页', '返回频道', '/clubs/7/channel'],
  ['/clubs/7/users/3?tab=2', '俱乐部首页', '返回俱乐部首页', '/clubs/7?tab=2'],
  ['/order-rooms/5', '订单房首页', '返回首页', '/'],
])('%s is marked as %s, with "%s" leading to %s', async (path, current, back, destination) => {
  const { view, click } = await openAt(path)
  expect(view.findAll('[aria-current=page]').map((entry) => entry.text())).toEqual([current])
  const button = view.find('[aria-label^=返回]')
  expect(button.exists() ? button.attributes('aria-label') : undefined).toBe(back)
  if (button.exists()) expect(await click('[aria-label^=返回]')).toBe(destination)
})

test('the entries of a club stay within it and drop the query', async () => {
  const { view, click } = await openAt('/clubs/7/users/3?from=channel')
  expect(view.findAll('nav button')).toHaveLength(8)
  expect(await click('nav button:nth-child(5)')).toBe('/clubs/7/self-order')
})
