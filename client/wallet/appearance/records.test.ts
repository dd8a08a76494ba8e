import { expect, test } from 'vitest'
import { mapInventoryItem } from './records'

test.each([
  [{ is_expired: true }, { isExpired: true, isEquipped: false }],
  [{ is_equipped: true }, { isExpired: false, isEquipped: true }],
  [{ is_expired: 'false' }, { isExpired: false, isEquipped: false }],
])('the backpack’s item %j is %j', (item, state) => {
  expect(mapInventoryItem(item)).toMatchObject(state)
})
