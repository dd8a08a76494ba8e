import { expect, test } from 'vitest'
import type { RawRecord } from '@/client/core/api/readers'
import { orderRolesOf } from './orderRoles'

const served = {
  order_no: 'NO1',
  order_type: 1,
  uid: 1,
  detail: { status: 1, talents: [{ talent_uid: 2 }, { uid: 3 }, { im_user_id: 't_4' }] },
}
const listed = { ...served, detail: [served.detail, { status: 0 }] }
const untold = { ...served, uid: undefined }

type Role = 'buyer' | 'talent' | 'audience' | 'nobody'
const may = ['canRenew', 'canNegotiate', 'inService', 'isManager'] as const

test.each<[why: string, order: RawRecord | null, ownUid: unknown, role: Role, allowed: string]>([
  ['the buyer', served, 1, 'buyer', 'canRenew inService isManager'],
  [
    'the buyer by a messaging id',
    { ...served, uid: 't_1' },
    1,
    'buyer',
    'canRenew inService isManager',
  ],
  [
    'the buyer by another name',
    { ...untold, user_uid: 1 },
    1,
    'buyer',
    'canRenew inService isManager',
  ],
  ['a talent', served, 2, 'talent', 'canNegotiate inService isManager'],
  ['a talent by uid', served, 3, 'talent', 'canNegotiate inService isManager'],
  ['a talent by a messaging id', served, 4, 'talent', 'canNegotiate inService isManager'],
  [
    'the one who accepted',
    { ...served, detail: { status: 1 }, accept_uid: 9 },
    9,
    'talent',
    'canNegotiate inService isManager',
  ],
  ['a guest', served, 5, 'audience', ''],
  [
    'the buyer of an order with several details',
    listed,
    1,
    'buyer',
    'canRenew inService isManager',
  ],
  ['anybody else when no buyer is told', untold, 5, 'buyer', 'canRenew inService isManager'],
  ['a talent when no buyer is told', untold, 2, 'talent', 'canNegotiate inService isManager'],
  ['an unknown user', served, undefined, 'buyer', 'canRenew inService isManager'],
  ['the candidate of an exam', { ...served, order_type: 3 }, 1, 'buyer', 'isManager'],
  ['the examiner', { ...served, order_type: 3 }, 2, 'talent', 'isManager'],
  [
    'the buyer before anybody accepted',
    { ...served, detail: { status: 0 } },
    1,
    'buyer',
    'isManager',
  ],
  ['the buyer of a finished order', { ...served, detail: { status: 2 } }, 1, 'buyer', 'isManager'],
  ['somebody without an order', null, 1, 'nobody', ''],
])('%s', (_, order, ownUid, role, allowed) => {
  const roles = orderRolesOf({ order, orderNo: order ? 'NO1' : '', ownUid, entered: true })
  const { isBuyer, isOrderTalent, isAudience } = roles
  const names = { buyer: isBuyer, talent: isOrderTalent, audience: isAudience }
  expect(Object.entries(names).filter(([, is]) => is)).toEqual(
    role === 'nobody' ? [] : [[role, true]],
  )
  expect(may.filter((right) => roles[right]).join(' ')).toBe(allowed)
})

test.each([
  ['without an order the room itself names its managers', null, 2, true, true],
  ['but not before it is entered', null, 2, false, false],
  ['a guest manages nothing, whatever the room says', served, 1, true, false],
])('%s', (_, order, listedLevel, entered, isManager) => {
  const asked = { order, orderNo: '', ownUid: 5, listedLevel, entered }
  expect(orderRolesOf(asked).isManager).toBe(isManager)
})
