import { expect, test } from 'vitest'
import { surfaceStyle } from './surfaceStyle'

test.each([
  [{ bgImage: 'https://a/b.png' }, 'url("https://a/b.png")', 'blur(48px)'],
  [{ bgImage: 'url(a.png)', bgBlur: '24' }, 'url(a.png)', 'blur(24px)'],
  [{ bgImage: 'a"); x: url("b\\', bgBlur: 0 }, 'url("a\\"); x: url(\\"b\\\\")', 'blur(0px)'],
  [{ bgImage: 'a.png', bgBlur: '8px' }, 'url("a.png")', 'blur(8px)'],
])('%o is drawn behind the surface', (override, backgroundImage, filter) => {
  expect(surfaceStyle(override)).toEqual({ backgroundImage, filter })
})
