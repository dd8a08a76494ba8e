import { expect, test } from 'vitest'
import { searchExamClubs } from './examClubSearch'

const game = (name: string) => ({ id: 1, name, icon: '', talent_count: 1 })
const club = (name: string, ...games: string[]) => ({
  ...{ id: 1, logo: '', talent_count: 1 },
  ...{ name, games: games.map(game) },
})
const clubs = [club('Star 电竞', '峡谷', '猎场'), club('峡谷小屋', '猎场', '棋局'), club('新社')]

test.each([
  [' ', ['Star 电竞: 峡谷 猎场', '峡谷小屋: 猎场 棋局', '新社: ']],
  ['star', ['Star 电竞: 峡谷 猎场']],
  [' 峡谷 ', ['Star 电竞: 峡谷', '峡谷小屋: 猎场 棋局']],
  ['列车', []],
])('"%s" finds %o', (query, found) =>
  expect(
    searchExamClubs(clubs, query).map(
      ({ name, games }) => `${name}: ${games.map((one) => one.name).join(' ')}`,
    ),
  ).toEqual(found),
)
