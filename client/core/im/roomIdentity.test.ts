import { expect, test } from 'vitest'
import { identityKeySet, identityKeysOf, matchesIdentity } from './roomIdentity'

test.each([
  ['80000012', ['80000012', '12']],
  ['0012', ['12']],
  ['T_012', ['t_012', '12']],
  ['dev_t_012', ['dev_t_012', '12', 't_12']],
  [' Kim ', ['kim']],
  [{ uid: 7, imUserId: 't_7', name: 'x' }, ['7', 't_7']],
  [null, []],
])('%o is known by %o', (entity, keys) => {
  expect([...identityKeysOf(entity)]).toEqual(keys)
})

test('people match by any key they share', () => {
  const members = identityKeySet([{ uid: '80000012', custom_id: '8' }, 't_7'])
  expect(matchesIdentity({ im_user_id: 'dev_t_12' }, members)).toBe(true)
  expect(matchesIdentity({ uid: 8 }, members)).toBe(false)
  expect(matchesIdentity('', new Set())).toBe(false)
})
