import { expect, test } from 'vitest'
import {
  companionCountOf,
  companionOptionsOf,
  genderOptionsOf,
  orderFilterOptions,
  requiredTalentCountOf,
  resolveOrderFilterPath,
  toOrderFilterGames,
} from './clubOrderFilters'

const talent = { id: 99, talent_id: 5, name: '辰' }
const service = { id: 40, name: '上分', price: 50, price_type: 2, service_id: 400 }
const games = [
  talent,
  {
    id: 1,
    name: '峡谷',
    child: [
      {
        id: '2',
        name: '排位',
        child: [
          { id: 3, name: '王者', child: [talent, service, { id: 41, name: '娱乐', price: 9 }] },
          { id: 4, name: '星耀', child: [talent] },
        ],
      },
    ],
  },
]
const [game] = toOrderFilterGames(games)

test.each([[{ games }], [{ data: { games } }], [{ data: games }], [{ list: games }]])(
  'the games are found in %o',
  (answer) => expect(toOrderFilterGames(answer)).toEqual([game]),
)

test('what is no tree holds no games', () =>
  expect([null, '', { games: null }, { data: {} }].flatMap(toOrderFilterGames)).toEqual([]))

test('talents in the tree are no choices', () => {
  const [mode] = game?.child ?? []
  expect(orderFilterOptions(mode?.child)).toMatchObject([
    { id: '3', name: '王者', hasChildren: true },
    { id: '4', name: '星耀', hasChildren: false },
  ])
})

test('a service tells its price only with its unit', () => {
  const services = game?.child[0]?.child[0]?.child
  expect(orderFilterOptions(services).map(({ description }) => description)).toEqual([
    '参考价 50/小时',
    undefined,
  ])
})

test.each([
  [['2', '3', '40'], 400],
  [[2, 3, 41], 41],
  [['2', '4', '40'], undefined],
  [['', '3', '40'], undefined],
] as const)('the path %o leads to the service %o', ([mode, level, chosen], id) =>
  expect(resolveOrderFilterPath(game, mode, level, chosen)?.service_id).toBe(id),
)

const offering = (fields: object) => toOrderFilterGames([{ ...service, ...fields }])[0]

test.each([
  [{ companion_type: 2 }, '双陪'],
  [{ companion: [{ id: 12 }, { id: 2, count: 0 }, { id: '3', name: '三人' }] }, '双陪 三人'],
  [{ companion: [{ id: 12 }] }, '单陪 双陪 三陪 四陪 五陪 六陪 七陪 八陪 九陪 十陪'],
])('a service with %o is for %s', (fields, names) =>
  expect(
    companionOptionsOf(offering(fields))
      .map(({ name }) => name)
      .join(' '),
  ).toBe(names),
)

test('a companion type asks for as many people as the service says', () => {
  const options = companionOptionsOf(
    offering({
      companion: [
        { id: 2, count: 0 },
        { id: 3, count: 4 },
      ],
    }),
  )
  expect([2, 3, 5].map((id) => companionCountOf(options, id))).toEqual([2, 4, 1])
  expect([requiredTalentCountOf(3, options), requiredTalentCountOf(3)]).toEqual([4, 3])
  expect([requiredTalentCountOf(0), companionOptionsOf(undefined)]).toEqual([1, []])
})

test('a service may ask for one gender only', () => {
  expect(genderOptionsOf(offering({ gender: [{ id: 2 }] }))).toEqual([{ id: 2, name: '女陪' }])
  expect(genderOptionsOf(undefined).map(({ name }) => name)).toEqual(['不限', '男陪', '女陪'])
})
