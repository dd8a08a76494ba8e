import { expect, test } from 'vitest'
import { nameWithUnread } from './countLabel'

test.each([
  [undefined, '消息'],
  [0, '消息'],
  [7, '消息，7 条未读'],
  [100, '消息，99+ 条未读'],
])('with the count %o a button is called %s', (count, name) =>
  expect(nameWithUnread('消息', count)).toBe(name),
)
