import { beforeEach, expect, test, vi } from 'vitest'
import { fetchRemoteBytes } from '@/client/im/media/remoteBytes'
import { clearSvgaCache, getSvgaBytes } from './svgaResourceCache'

vi.mock('@/client/im/media/remoteBytes')

const MB = 1024 * 1024
const get = async (url: string) => (await getSvgaBytes(url)).fromCache

beforeEach(() => {
  clearSvgaCache()
  vi.mocked(fetchRemoteBytes)
    .mockReset()
    .mockImplementation(async () => new ArrayBuffer(1))
})

test('of more than 20 files the one used longest ago goes', async () => {
  for (let file = 0; file < 20; file++) await get(`${file}`)
  await get('0')
  await get('20')
  expect([await get('0'), await get('2'), await get('1')]).toEqual([true, true, false])
})

test('larger files leave room for fewer, and one may be larger than all the room', async () => {
  vi.mocked(fetchRemoteBytes).mockImplementation(async (url) => new ArrayBuffer(Number(url) * MB))
  for (const size of ['23', '24', '1']) await get(size)
  expect([await get('23'), await get('24'), await get('1')]).toEqual([true, true, true])
  await get('2')
  expect([await get('24'), await get('1'), await get('23')]).toEqual([true, true, false])
  await get('60')
  expect(await get('60')).toBe(true)
  await get('1')
  expect(await get('60')).toBe(false)
})

test('whoever asks meanwhile shares the download, and a failure too', async () => {
  expect(await Promise.all([get('a'), get('a')])).toEqual([false, true])
  vi.mocked(fetchRemoteBytes).mockRejectedValueOnce(new Error('gone'))
  const answers = await Promise.allSettled([get('b'), get('b')])
  expect(answers.map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  expect(await get('b')).toBe(false)
  expect(fetchRemoteBytes).toHaveBeenCalledTimes(3)
})

test('the end of a download from before the clearing leaves a newer one alone', async () => {
  let arrive = (_bytes: ArrayBuffer) => {}
  vi.mocked(fetchRemoteBytes)
    .mockRejectedValueOnce(new Error('gone'))
    .mockReturnValueOnce(
      new Promise((resolve) => {
        arrive = resolve
      }),
    )
  const older = get('a').catch(() => undefined)
  clearSvgaCache()
  const newer = get('a')
  await older
  const joined = get('a')
  arrive(new ArrayBuffer(1))
  expect([await newer, await joined]).toEqual([false, true])
})
