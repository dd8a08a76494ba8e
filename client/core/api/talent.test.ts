import { expect, test } from 'vitest'
import { getTalentGames, getTalentTeammates, toTeammate } from './talent'
import { checkCalls, openPlatform, people } from './testing/localPlatform'

const platform = await openPlatform()
const { as, sends } = checkCalls(platform)

test.each([
  [{ talent_uid: 7 }, { nickname: '用户 7', is_cooperate: 2, online_status: 0 }],
  [{ talent_uid: 7, is_cooperate: '1' }, { is_cooperate: 1 }],
  [
    { talent_uid: 7, is_cooperate: true, is_follow: false },
    { is_cooperate: 1, is_follow: 0 },
  ],
])('the teammate %o is read as %o', (record, fields) =>
  expect(toTeammate(record)).toMatchObject(fields),
)

test('games without a name or a list of modes are left out', async () => {
  const game = { game_id: 1, game_name: '星海', list: [] }
  const data = [{ ...game, game_name: ' ' }, { ...game, list: null }, game]
  platform.control.break({ path: '/talent/games', times: 1, code: 0, data })
  expect(await getTalentGames({})).toEqual([game])
})

test('teammates are asked for by a service only when there is one', async () => {
  as(people.customer)
  const talent_id = platform.world.talents.get(people.talent)?.id ?? 0
  const paging = { page: 1, size: 10 }
  const mates = getTalentTeammates(talent_id, { ...paging, serviceId: 0, isCooperate: 1 })
  await sends(mates, 'GET /talent/teammates', { talent_id, ...paging, is_cooperate: 1 })
})

test('teammates in a bare list are no answer', async () => {
  platform.control.break({
    path: '/talent/teammates',
    times: 1,
    code: 0,
    data: [{ talent_uid: 1 }],
  })
  expect(await getTalentTeammates(1, {})).toEqual({ total: 0, list: [] })
})
