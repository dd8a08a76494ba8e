import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { getCurrentUserInfo, getHobbyList } from '@/client/core/api/user'
import { fetchRegions, joinHobbyIds, parseHobbyIds, updateUserInfo } from './basicInfoApi'

test('hobby lists keep only positive numbers, in their order', () => {
  expect(parseHobbyIds(' 3 , x, 0,1 ')).toEqual([3, 1])
  expect(parseHobbyIds(' ')).toEqual([])
  expect(joinHobbyIds([3, 1])).toBe('3,1')
})

test('a user changes the own profile', async () => {
  checkCalls(await openPlatform()).as(people.customer)
  const [, hobby] = (await getHobbyList()).list
  const [city] = await fetchRegions({ level: 2, pid: 13 })
  const changes = {
    signature: '今晚开黑',
    hobbies: joinHobbyIds([hobby?.id ?? 0]),
    hometown_code: `13,${city?.id}`,
  }
  await updateUserInfo(changes)
  expect(await getCurrentUserInfo()).toMatchObject({ ...changes, rank_title: { name: '周榜守护' } })
})
