import { expect, test } from 'vitest'
import type { CustomerServiceAgent } from '@/client/core/api/site'
import { staffNameOf, staffStatusOf } from './staffMember'

const member = (fields: object) => fields as CustomerServiceAgent

test.each([
  [0, '离线'],
  ['1', '在线'],
  [2, '游戏中'],
  [3, '离线'],
  [-1, '离线'],
  [undefined, '离线'],
  ['away', '离线'],
])('the status %o is shown as %s', (online_status, label) =>
  expect(staffStatusOf(member({ online_status })).label).toBe(label),
)

test.each([
  [{ nickname: ' 小满 ', work_no: '101' }, '小满'],
  [{ nickname: ' ', work_no: 101 }, '101'],
  [{ nickname: null, work_no: '' }, '平台客服'],
])('%o is called %s', (fields, name) => expect(staffNameOf(member(fields), '平台客服')).toBe(name))
