// @vitest-environment happy-dom

import { afterEach, expect, test, vi } from 'vitest'
import {
  attachmentName,
  getMediaDuration,
  splitMediaFiles,
  unsupportedMediaMessage,
  validateMediaFile,
} from './chatMedia'

/**
 * Without a type the file has an empty one, as when the system doesn't know the extension.
 */
const file = (name: string, type = '') => new File(['a'], name, { type })

test('an extension says what a file is, else its type; what has none gets one', () => {
  const files = splitMediaFiles([
    file('a.txt', 'image/png'),
    file('photo.heic', 'image/heic'),
    file('Photo.PNG '),
    file('clip', 'video/mp4'),
    file('song.m4a'),
    file('b.jpg', 'image/pjpeg'),
  ])
  // The groups come as images, videos and audios. 'a.txt' and 'photo.heic' drop out despite their
  // image types, 'Photo.PNG ' is trimmed and gets a type, and 'clip' has only its type to go by.
  const shown = Object.values(files).map((kind) => kind.map(({ name, type }) => `${name} ${type}`))
  expect(shown).toEqual([
    ['Photo.PNG image/png', 'b.jpg image/pjpeg'],
    ['clip video/mp4'],
    ['song.m4a audio/mp4'],
  ])
})

const sized = (size: number) => ({ name: 'a', size }) as File
// The limit itself is allowed: 10 × 1024 × 1024 is 10,485,760, and one byte more is too much.
test.each([
  ['image', 10_485_760, undefined],
  ['image', 10_485_761, '图片不能超过 10MB：a'],
  ['video', 20_971_521, '视频不能超过 20MB：a'],
  ['audio', 20_971_520, undefined],
  ['image', 0, '图片文件无效：a'],
  ['audio', 0, '语音文件无效：a'],
] as const)('a file of kind %s with %d bytes', (kind, size, fault) => {
  expect(validateMediaFile(sized(size), kind)).toBe(fault)
})

test('what cannot be sent is named with what can', () => {
  expect(unsupportedMediaMessage(file('a.mkv', 'video/x-matroska'))).toBe(
    '不支持的视频格式：a.mkv，仅支持 MP4/MOV',
  )
  expect(unsupportedMediaMessage(file('a.txt'))).toBe(
    '不支持的文件类型：a.txt，图片支持 JPG/JPEG/PNG/GIF/BMP/WEBP，视频支持 MP4/MOV，语音支持 MP3/WAV/AAC/M4A/OGG/AMR',
  )
})

// In the second row 'mp4' is no image extension, so the file's own is added in lower case. In the
// last, 'b.png' stays, since it is an image name too.
test.each([
  ['a.png', 'holiday', 'holiday.png'],
  ['a.PNG', 'x.mp4', 'x.mp4.png'],
  ['a.mp4', ' ', 'a.mp4'],
  ['a.mp4', 'b...', 'b.mp4'],
  ['a.jpg', 'b.png', 'b.png'],
])('%s called %j is sent as %s', (name, written, expected) => {
  expect(attachmentName(file(name), written, 1)).toBe(expected)
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

// Video counts in seconds, audio in milliseconds, with one second as the least. An infinite length
// counts as 0 and is raised to that; undefined stands for a file whose metadata never arrives.
test.each([
  ['video', 2.4, 2],
  ['video', Number.POSITIVE_INFINITY, 1],
  ['audio', 2.4, 2400],
  ['audio', undefined, 1000],
] as const)('the length of %s with %s seconds', async (kind, seconds, expected) => {
  vi.useFakeTimers()
  const element = { duration: seconds, removeAttribute() {}, onloadedmetadata() {} }
  const make = vi.spyOn(document, 'createElement').mockReturnValue(element as never)
  const media = file('a')
  const length = getMediaDuration(media, kind)
  // The handler and the 6000 ms timer are set before the first await, so either can be fired at
  // once.
  if (seconds === undefined) vi.advanceTimersByTime(6000)
  else element.onloadedmetadata()
  expect(await length).toBe(expected)
  expect(await getMediaDuration(media, kind)).toBe(expected)
  // The second call finds the length kept on the file and makes no other element.
  expect(make).toHaveBeenCalledOnce()
})
