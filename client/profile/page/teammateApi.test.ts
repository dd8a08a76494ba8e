import { expect, test } from 'vitest'
import { addTeammate, removeTeammate, type Teammate, toTeammate } from '@/client/core/api/talent'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { dedupeTeammates, getMyTeammates, setTeammateCooperation } from './teammateApi'

test('a mutual teammate takes the place of a one-sided one', () => {
  const mate = (talent_uid: number, relation_id: number, is_mutual?: number) =>
    toTeammate({ talent_uid, relation_id, is_mutual }) as Teammate
  const mates = [mate(1, 10), mate(2, 20, 1), mate(1, 11, 1), mate(1, 12, 1), mate(2, 21)]
  expect(dedupeTeammates(mates).map(({ relation_id }) => relation_id)).toEqual([11, 20])
})

test('a talent finds a teammate to take orders with, and parts again', async () => {
  const platform = await openPlatform()
  checkCalls(platform).as(people.talent)
  const talent_id = platform.world.talents.get(people.secondTalent)?.id ?? 0
  const mates = async () =>
    (await getMyTeammates({ page: 1, size: 20 })).list.filter(
      (mate) => mate.talent_id === talent_id,
    )
  await addTeammate(talent_id)
  await setTeammateCooperation({ talent_id, is_cooperate: 1 })
  expect(await mates()).toMatchObject([{ talent_uid: people.secondTalent, is_cooperate: 1 }])
  await removeTeammate(talent_id)
  expect(await mates()).toEqual([])
})
