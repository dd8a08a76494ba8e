import { expect, test } from 'vitest'
import { detectSvgaDynamicLayers } from './svgaDynamicLayers'

const sprite = (imageKey: string, width: number, height: number) => ({
  imageKey,
  frames: [{ layout: { width: 1, height: 1 } }, { layout: { width, height } }, {}],
})
const picture = sprite('a', 100, 90)

test.each([
  [
    ['img_01', 'img_03.png', '04', 'head'],
    { nickname: 'img_01', avatar: 'img_03.png', levelIcon: '04' },
  ],
  [['bg_03', '03.png'], { avatar: '03.png' }],
  [['layer103', 'x'], {}],
  [['head_pic', 'user_name.png'], { avatar: 'head_pic', nickname: 'user_name.png' }],
])('the layers of %j are %j', (keys, layers) => {
  expect(detectSvgaDynamicLayers(keys, [])).toEqual(layers)
})

test.each([
  [[picture, sprite('b', 300, 60), sprite('c', 400, 8)], { avatar: 'a', nickname: 'b' }],
  [[picture], { avatar: 'a' }],
  [[sprite('b', 300, 60)], { nickname: 'b' }],
])('without names the shapes tell (%#)', (sprites, layers) => {
  expect(detectSvgaDynamicLayers(['x'], sprites)).toEqual(layers)
})
