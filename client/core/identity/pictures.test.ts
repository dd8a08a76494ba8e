import { expect, test } from 'vitest'
import { withPreviewStyle } from './pictures'

test.each([
  ['', ''],
  ['https://a.example/1.png', 'https://a.example/1.png?x-oss-process=style/preview'],
  ['https://a.example/1.png?v=2', 'https://a.example/1.png?v=2&x-oss-process=style/preview'],
])('the preview of %o is %o', (address, preview) => {
  expect(withPreviewStyle(address)).toBe(preview)
  expect(withPreviewStyle(preview)).toBe(preview)
})
