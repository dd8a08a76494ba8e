import { expect, test } from 'vitest'
import { gamesOnCard } from './talentCard'

test.each([
  ['', [], 0],
  ['一、二,三', ['一', '二', '三'], 0],
  ['一| 二，，三、四', ['一', '二'], 2],
])('of the games "%s" a card shows %o, and that there are %i more', (names, shown, more) =>
  expect(gamesOnCard(names)).toMatchObject({ shown, more }),
)
