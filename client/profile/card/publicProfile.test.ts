import { expect, test } from 'vitest'
import type { RawRecord } from '@/client/core/api/readers'
import { profileCounts, toPublicProfile } from './publicProfile'

const profile = (talent: RawRecord, rest = {}) => toPublicProfile({ uid: 7, talent, ...rest })

test('the games of a talent come in one text with any mark between them', () => {
  const { talent } = profile({ game_categories: '王者, 荒野，，列车、王者' })
  expect(talent?.games).toEqual(['王者', '荒野', '列车'])
})

test.each([
  [undefined, ['-', '-', '-', '-']],
  [profile({ good_rate: 98 }, { follow_count: 0, fans_count: 10_000 }), ['-', '1.0万', '-', '-']],
  [profile({ order_count: '12', good_rate: '98' }, { follow_count: 3 }), ['3', '-', '12', '98%']],
])('%o is counted as %o', (shown, texts) =>
  expect(Object.values(profileCounts(shown))).toEqual(texts),
)
