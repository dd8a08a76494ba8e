/*
 * Checks how names are cleaned and how an image's extension is found from a path or a content
 * type.
 */
import { expect, test } from 'vitest'
import { cleanFilename, imageExtension, imageExtensionOfType } from './imageFilename'

// A run of forbidden signs becomes a single dash, and blanks shrink to one.
test.each([
  ['photo.png?size=big#top', 'photo.png'],
  [' a\\/b:*c "d".png ', 'a-b-c -d-.png'],
  ['two   \n blanks', 'two blanks'],
  ['#only', ''],
])('cleanFilename(%o) is %o', (name, cleaned) => expect(cleanFilename(name)).toBe(cleaned))

test.each([
  ['/images/PHOTO.JPG?x=1', '.jpg'],
  ['/images/photo.webp/', undefined],
  ['/images/photo.tar.gz', undefined],
  ['/images/photo', undefined],
])('imageExtension(%o) is %o', (path, extension) => expect(imageExtension(path)).toBe(extension))

// A type that names no known picture falls back to '.png'.
test.each([
  ['image/svg+xml; charset=utf-8', '.svg'],
  ['IMAGE/JPEG', '.jpg'],
  ['application/octet-stream', '.png'],
])('%o means %o', (type, extension) => expect(imageExtensionOfType(type)).toBe(extension))
