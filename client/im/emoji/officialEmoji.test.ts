// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { buildSettings } from '@/shared/buildSettings'
import {
  createOfficialEmojiConfigStore,
  normalizeOfficialEmojiConfig,
  resolveOfficialEmoji,
} from './officialEmoji'

const content = 'https://content.example'
// The stores read what was kept in local storage when they are created, so each test has to start
// with it empty.
beforeEach(() => {
  buildSettings.emojiContentBase = content
  localStorage.clear()
})

const hug = { name: 'hug.svg', label: '抱抱' }
const bye = { name: '@bye.png', label: '再见' }

// Each row gives what the server sends and the emoji expected from it. A listed order leaves out
// what it doesn't name, and counts repeated names once. When a name occurs twice in the data, the
// later entry replaces the earlier one but keeps its place, and without a label the name serves as
// one.
test.each([
  ['in any order', { data: [hug, bye] }, [hug, bye]],
  ['in an order of its own', { data: [hug, bye], list: [bye.name, 'x.svg', bye.name] }, [bye]],
  ['in an order of unknown files', { data: [hug, bye], list: ['x.svg'] }, [hug, bye]],
  ['one twice', { data: [hug, bye, { name: 'hug.svg' }] }, [{ ...hug, label: 'hug.svg' }, bye]],
  [
    'unsafe files',
    { data: [{ name: 'a..b.svg' }, { name: 'a/b.svg' }, { name: 'b.SVG' }, hug] },
    [hug],
  ],
])('emoji of a configuration: %s', (_, served, data) => {
  // The type may also come as text.
  const config = normalizeOfficialEmojiConfig({ type: '2', ...served })
  const list = data.map(({ name }) => name)
  expect(config).toEqual({ type: 2, url: `${content}/lmemoji`, data, list })
})

// Trailing slashes go. Another host, another scheme or a relative address leads back to the
// default folder.
test.each([
  [`${content}/new//`, `${content}/new`],
  ['https://else.example/new', `${content}/lmemoji`],
  ['http://content.example/new', `${content}/lmemoji`],
  ['new', `${content}/lmemoji`],
])('pictures said to lie in %s are taken from %s', (url, folder) => {
  expect(normalizeOfficialEmojiConfig({ type: 2, url, data: [hug] })?.url).toBe(folder)
})

test.each([[null], [[]], [{ type: 1, data: [hug] }], [{ type: 2, data: [] }], [{ type: 2 }]])(
  '%j is no configuration',
  (served) => expect(normalizeOfficialEmojiConfig(served)).toBeUndefined(),
)

// Three calls made together share one request, and a call after success makes none.
test('one load at a time; what was loaded stays for the next start, and through failures', async () => {
  const fetchConfigJson = vi.fn(
    async (_address: string): Promise<unknown> => ({ type: 2, data: [hug] }),
  )
  const store = createOfficialEmojiConfigStore({ fetchConfigJson })
  // Nothing is kept yet, so the built-in emoji are there before any load.
  expect(store.getConfig().list).toHaveLength(24)
  await Promise.all([store.ensureLoaded(), store.ensureLoaded(), store.retry()])
  await store.ensureLoaded()
  expect(fetchConfigJson.mock.calls).toEqual([[`${content}/lmemoji/config.json`]])

  // A second store stands for a restart: it begins with the configuration that the first one kept.
  const restarted = createOfficialEmojiConfigStore({ fetchConfigJson })
  fetchConfigJson.mockRejectedValueOnce(new Error('offline'))
  expect((await restarted.ensureLoaded()).remoteState).toBe('error')
  const url = `${content}/lmemoji/hug.svg`
  // The failed load has left the kept emoji usable.
  expect(resolveOfficialEmoji(restarted.getConfig(), hug.name)).toEqual({ ...hug, url })
  // After an error the next call loads again.
  expect((await restarted.ensureLoaded()).remoteState).toBe('loaded')
})
