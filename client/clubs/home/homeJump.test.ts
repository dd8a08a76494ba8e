// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import { useHomeJump } from './homeJump'

vi.mock('@/client/core/http/toast')

/** What the user gets to see, in order. */
let seen: string[] = []
let webWindowWorks = true

beforeEach(() => {
  seen = []
  webWindowWorks = true
  vi.mocked(showToast).mockImplementation((text) => void seen.push(text))
  installFakeAppBridge({
    app: {
      openExternal: async (url) => {
        if (url.startsWith('https:')) seen.push(`browser ${url}`)
        return url.startsWith('https:')
      },
    },
    window: {
      openWeb: async (url) => {
        if (!webWindowWorks) throw new Error('url 无效')
        seen.push(`web ${url}`)
      },
    },
  })
})

async function jump(from: 'banner' | 'shortcut', type: string, url: string): Promise<string> {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/orders', name: 'orders', component: {} }],
  })
  router.afterEach(({ name }) => void seen.push(`page ${String(name)}`))
  const { openBanner, openShortcut } = createApp({}).use(router).runWithContext(useHomeJump)
  seen = []
  if (from === 'banner') openBanner({ cover: '', title: '', jump_type_v2: type, jump_url: url })
  else openShortcut({ id: 1, name: '', image: '', jump_type: type, jump_url: url })
  await new Promise((resolve) => setTimeout(resolve))
  return seen.filter((one) => one !== 'page undefined').join()
}

const refused = '无法打开%，请检查链接是否为 https'

test.each([
  ['none', 'both', '', '', ''],
  ['native', 'both', '%页面暂不可用', 'page orders', '%跳转配置缺失'],
  ['H5', 'both', 'web https://a.example/', '%链接无效', '%链接无效'],
  ['out', 'both', 'browser https://a.example', refused, '暂未配置%地址'],
  ['odd', 'banner', 'web https://a.example/', '%链接无效', ''],
  ['odd', 'shortcut', '', '', ''],
  ['', 'banner', 'web https://a.example/', '%链接无效', ''],
  ['', 'shortcut', '%页面暂不可用', 'page orders', '%跳转配置缺失'],
])(
  'a jump of type "%s" from %s with an address, a name, nothing',
  async (type, from, ...outcomes) => {
    const places = [['banner', '活动'] as const, ['shortcut', '入口'] as const]
    for (const [place, label] of places.filter(([place]) => from === 'both' || from === place)) {
      const reached = []
      for (const url of ['https://a.example', 'orders', ''])
        reached.push(await jump(place, type, url))
      expect(reached).toEqual(outcomes.map((text) => text.replace('%', label)))
    }
  },
)

test.each([
  ['https://a.example/', 'https://a.example/', ''],
  ['file:///a', undefined, '活动链接无效'],
])('without a web window %s opens in a page window: %s', async (url, href, told) => {
  webWindowWorks = false
  const opened = { opener: window, location: { href: undefined } }
  vi.spyOn(window, 'open').mockReturnValue(opened as unknown as Window)
  expect(await jump('banner', 'h5', url)).toBe(told)
  expect(opened).toEqual({ opener: href ? null : window, location: { href } })
})
