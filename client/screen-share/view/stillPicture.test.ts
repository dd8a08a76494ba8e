/*
 * Checks stillPicture against real canvases and videos in the gallery page, since it needs real
 * pixels. One page serves the whole table; each row builds a fresh host there and gets back the
 * decoded JPEG's size, or null without a picture.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openGallery } from '@/client/gallery/openGallery'

/** In a real browser, which alone can draw. */
let gallery: Awaited<ReturnType<typeof openGallery>>
beforeAll(async () => {
  gallery = await openGallery()
  await gallery.show('controls')
})
afterAll(() => gallery.close())

/** The size of the still picture of what an element holds. */
const sizeOfStill = (canvas: string, video: string) =>
  gallery.page.evaluate<number[] | null>(`(async () => {
    const { stillPicture } = await import('/screen-share/view/stillPicture.js')
    const host = document.createElement('div')
    const painted = (colour, width, height) => {
      const canvas = Object.assign(document.createElement('canvas'), { width, height })
      const context = canvas.getContext('2d')
      context.fillStyle = colour
      context.fillRect(0, 0, width, height)
      return canvas
    }
    if ('${canvas}') host.append(painted('${canvas}', 1920, 1080))
    if ('${video}') {
      const video = Object.assign(document.createElement('video'), { muted: true })
      video.srcObject = painted('${video}', 200, 100).captureStream()
      host.append(video)
      await video.play()
    }
    const still = stillPicture(host)
    if (!still) return null
    const picture = Object.assign(new Image(), { src: still })
    await picture.decode()
    return [picture.width, picture.height]
  })()`)

// The 1920 by 1080 canvas is scaled by 360 / 1920 = 0.1875, and 202.5 rounds up to 203. The 200 by
// 100 video keeps its size, as nothing is enlarged. A black canvas counts as no picture, so the
// video is taken in its place, if there is one.
test.each([
  ['red', '', [360, 203]],
  ['black', '', null],
  ['black', 'red', [200, 100]],
  ['', '', null],
])('a "%s" canvas beside a "%s" video gives a picture of %o', async (canvas, video, size) => {
  expect(await sizeOfStill(canvas, video)).toEqual(size)
})
