import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { getTalentSkills, toTalentSkillGame, updateTalentSkills } from './skillApi'

test('a skill tree keeps its readable games and services', () => {
  const services = [{ id: 0 }, 'x', { id: 8, price: '30', is_accept: 2, price_editable: 1 }]
  const list = [{ mode_id: 1, list: [{ level_id: 2, skill_level: ' 王冠 ', services }] }, null]
  expect(toTalentSkillGame({ game_name: ' ', list })).toBeUndefined()
  const game = toTalentSkillGame({ game_name: '峡谷', list })
  expect(game?.list).toHaveLength(1)
  expect(game?.list[0]?.list[0]?.skill_level).toBe('王冠')
  expect(game?.list[0]?.list[0]?.services).toMatchObject([
    { id: 8, price: 30, price_type: 1, is_show: 1, is_accept: 2, price_editable: true },
  ])
})

test('a talent changes a skill', async () => {
  checkCalls(await openPlatform()).as(people.talent)
  const firstService = async () => (await getTalentSkills())[0]?.list[0]?.list[0]?.services[0]
  const { id = 0, max_price: price = 0 } = (await firstService()) ?? {}
  const changes = { id, price, is_show: 1, is_accept: 2, sort: 3 }
  await updateTalentSkills(changes)
  expect(await firstService()).toMatchObject(changes)
})
