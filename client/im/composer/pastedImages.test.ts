// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { loadPastedImages } from './pastedImages'

test('pictures that a page may not read come through the desktop process', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  const bodies: Record<string, string> = {
    gif: 'GIF89a',
    page: '<html>',
    photo: '\xff\xd8\xff\xe0',
  }
  installFakeAppBridge({
    app: {
      readRemoteBytes: async ({ url }) => {
        const bytes = Uint8Array.from(bodies[url.slice(18)] ?? '', (one) => one.charCodeAt(0))
        return { success: true, bytes }
      },
    },
  })
  const files = await loadPastedImages(
    Object.keys(bodies).map((name) => `https://a.example/${name}`),
  )
  expect(files.map(({ name, type }) => [name.replace(/\d+/, ''), type])).toEqual([
    ['paste--0.gif', 'image/gif'],
    ['paste--2.jpg', 'image/jpeg'],
  ])
})
