import { expect, test } from 'vitest'
import { formatFollowCount } from './followCount'
import { onlineStatusOf } from './onlineStatus'

test.each([
  [undefined, '0'],
  ['many', '0'],
  ['42', '42'],
  [9999, '9999'],
  [10_000, '1.0万'],
  [12_480, '1.2万'],
  [100_000, '10万'],
  [1_234_567, '123万'],
])('%o people are written as %s', (count, text) => expect(formatFollowCount(count)).toBe(text))

test.each([
  [{ online_mode: 1, online_status: 2 }, '隐身'],
  [{ online_mode: 0, online_status: 0 }, '离线'],
  [{ online_status: 2 }, '游戏中'],
  [{ online_status: 1 }, '在线'],
  [null, '在线'],
])('%o is seen as %s', (user, label) => expect(onlineStatusOf(user).label).toBe(label))
