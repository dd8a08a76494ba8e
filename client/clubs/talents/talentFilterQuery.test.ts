import { expect, test } from 'vitest'
import { buildTalentFilterQuery, parseTalentFilterQuery } from './talentFilterQuery'

test.each([
  [
    { talent_gender: '3', talent_status: '0', talent_game_categories: '3,3,x,-1,5' },
    { filters: { status: 0, gameCategoryIds: [3, 5] } },
  ],
  [{ talent_category: '0', talent_price_sort: 'ASC', talent_status: '' }, { filters: {} }],
  [{ talent_category: '2.5', talent_game_categories: 'x' }, { filters: {} }],
  [
    { talent_category: ['4', '9'], talent_keywords: ' 晚风 ', talent_good_rate_sort: 'desc' },
    { categoryId: 4, filters: { keywords: '晚风', goodRateSort: 'desc' } },
  ],
])('the address %o asks for %o', (query, choice) =>
  expect(parseTalentFilterQuery(query)).toEqual(choice),
)

test('a choice takes the place of the one before, and leaves the rest of the address alone', () => {
  const before = { from: 'search', talent_gender: '1', talent_keywords: '北野' }
  const filters = { status: 0, keywords: ' ', gameCategoryIds: [3, 5] }
  expect(buildTalentFilterQuery(before, 2, filters)).toEqual({
    from: 'search',
    talent_category: '2',
    talent_status: '0',
    talent_game_categories: '3,5',
  })
  expect(buildTalentFilterQuery(before, undefined, {})).toEqual({ from: 'search' })
})
