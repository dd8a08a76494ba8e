import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { getClubChannels } from '@/client/voice/members/channels'
import { ClubRole, getMyClubRole } from '@/client/voice/room/clubRole'
import * as channels from './channelApi'

const platform = await openPlatform()
const { as } = checkCalls(platform)
const club_id = 1

const lastGroup = async () => (await getClubChannels(club_id)).at(-1)

test('the owner of a club arranges its channels', async () => {
  as(people.owner)
  expect(await getMyClubRole(club_id)).toMatchObject({ role: ClubRole.SUPER_ADMIN })
  await channels.createClubChannelGroup({ club_id, name: '新分组' })
  const id = (await lastGroup())?.rawId
  await channels.updateClubChannelGroup({ club_id, id, name: '周末车队' })

  const channel = { club_id, type: 2, is_private: 0 }
  await channels.createClubChannel({ ...channel, group_id: id, name: '一车' })
  const channelId = (await lastGroup())?.channels[0]?.rawId
  await channels.updateClubChannel({ ...channel, id: channelId, name: '二车' })
  expect(await lastGroup()).toMatchObject({ name: '周末车队', channels: [{ name: '二车' }] })

  await channels.deleteClubChannel({ club_id, id: channelId })
  expect((await lastGroup())?.channels).toEqual([])
  await channels.deleteClubChannelGroup({ club_id, id })
  expect((await lastGroup())?.rawId).not.toBe(id)
})

test('a member is made customer service, and a member again', async () => {
  const target_uid = people.talent
  const appoint = async (role: number) => {
    await channels.setClubMemberRole({ club_id, target_uid, role })
    return platform.world.clubs.get(club_id)?.staff.find(({ uid }) => uid === target_uid)?.role
  }
  expect(await appoint(ClubRole.CUSTOMER_SERVICE)).toBe(4)
  expect(await appoint(0)).toBeUndefined()
})
