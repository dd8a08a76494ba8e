/*
 * Feeds made-up listings through a fake SDK and checks what the pages get to see, and what stays
 * known when a listing fails.
 */
import { expect, test } from 'vitest'
import { fakeSdk } from '../testing/fakeSdk'
import { CaptureSources } from './CaptureSources'

/**
 * A broken width and a negative height, which have to come out as 1280 and 0.
 */
const entry = (type: number, sourceId: string, sourceName = '') => ({
  type,
  sourceId,
  sourceName,
  width: 1280.7,
  height: -1,
})

test('windows and screens are listed under an id of their own, without anything else', () => {
  // Four of the six survive: type 2 is no known kind, and the last id is blank once trimmed. The
  // two sources called 7 stay apart as 1:7 and 0:7.
  const entries = [
    entry(1, ' 7 '),
    entry(0, '7'),
    entry(0, '8', ' 记事本 '),
    { ...entry(0, '10'), sourceName: undefined },
    entry(2, '9'),
    entry(1, ' '),
  ]
  const { instance } = fakeSdk({ listCaptureSources: () => entries })
  const { sources } = new CaptureSources().getScreenCaptureSources(() => instance)
  expect(sources.map(({ id, type, name }) => [id, type, name])).toEqual([
    ['1:7', 'screen', '显示器'],
    ['0:7', 'window', '窗口'],
    ['0:8', 'window', '记事本'],
    ['0:10', 'window', '窗口'],
  ])
  expect(sources[0]).toMatchObject({
    width: 1280,
    height: 0,
    thumbnailDataUrl: '',
    isMinimized: false,
  })
})

test('a listing that fails says why and keeps what was known', () => {
  const sources = new CaptureSources()
  sources.list(fakeSdk({ listCaptureSources: () => [entry(1, '7')] }).instance)
  const noRoom = () => {
    throw new Error('当前未进入 TRTC 房间')
  }
  const old = fakeSdk({ listCaptureSources: undefined }).instance
  expect(sources.getScreenCaptureSources(noRoom).error).toBe('当前未进入 TRTC 房间')
  expect(sources.getScreenCaptureSources(() => old)).toEqual({
    success: false,
    sources: [],
    error: '当前 TRTC SDK 不支持屏幕源枚举',
  })
  // Neither failure reached list(), so the entry from the first listing is still there.
  expect(sources.find('1:7')).toBeDefined()
})
