import { expect, test } from 'vitest'
import { clubTags } from './clubTags'

test.each([
  ['声优, 上分|教学、深夜档，娱乐', ['声优', '上分', '教学']],
  [' ,|上分、', ['上分']],
  ['  ', []],
  [undefined, []],
])('clubTags(%o) is %o', (tags, shown) => expect(clubTags(tags)).toEqual(shown))
