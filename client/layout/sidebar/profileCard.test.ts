import { expect, test } from 'vitest'
import { onlineStatusOf } from './onlineStatus'

test.each([
  [{ online_mode: 1, online_status: 2 }, '隐身'],
  [{ online_mode: 0, online_status: 0 }, '离线'],
  [{ online_status: 2 }, '游戏中'],
  [{ online_status: 1 }, '在线'],
  [null, '在线'],
])('%o is seen as %s', (user, label) => expect(onlineStatusOf(user).label).toBe(label))
