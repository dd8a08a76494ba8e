import type { Club } from '../records/clubs'
import { addRoom } from '../rooms'
import type { World } from '../world'
import { type MemberCall, type MemberCalls, Refusal } from './call'
import { clubOf, roleIn } from './clubs'

const permissionsOf = (role: number) => ({
  manage_channel: role <= 2,
  manage_role: role <= 2,
  cs_order: role !== 3,
})

/** The club, when the caller may manage it. */
function managed({ user }: MemberCall, club: Club | undefined) {
  if (!club || !permissionsOf(roleIn(club, user)).manage_channel) {
    throw new Refusal('没有管理频道的权限')
  }
  return club
}

const groupsOf = ({ clubs }: World) =>
  [...clubs.values()].flatMap((club) => club.channel_groups.map((group) => ({ club, group })))

const groupAt = (world: World, id: number) => groupsOf(world).find(({ group }) => group.id === id)

const channelAt = (world: World, id: number) =>
  groupsOf(world)
    .flatMap((place) => place.group.channels.map((channel) => ({ ...place, channel })))
    .find(({ channel }) => channel.id === id)

export const clubAdminCalls: MemberCalls = {
  'GET /club/channels': ({ world, input }) =>
    clubOf(world, input.number('club_id')).channel_groups.map(({ channels, ...group }) => ({
      ...group,
      list: channels.map((channel) => {
        const room = world.rooms.get(channel.room_id)
        return {
          ...channel,
          im_room_id: channel.room_id,
          im_group_id: room?.im_group_id,
          room_status: 1,
          room_online_count: room?.members.size ?? 0,
        }
      }),
    })),

  'GET /club/admin/myRole': ({ world, input, user }) => {
    const role = roleIn(clubOf(world, input.number('club_id')), user)
    return { role, permissions: permissionsOf(role) }
  },

  'POST /club/admin/setRole': ({ world, input, user }) => {
    const club = clubOf(world, input.number('club_id'))
    const uid = input.number('target_uid')
    if (roleIn(club, user) >= 3) throw new Refusal('没有设置身份的权限')
    const others = club.staff.filter((member) => member.uid !== uid)
    const role = input.number('role')
    const work_no = String(others.length + 1).padStart(3, '0')
    club.staff = role === 0 ? others : [...others, { uid, role, work_no }]
  },

  'POST /club/admin/channelGroup': (call) => {
    const { world, input } = call
    const club = managed(call, clubOf(world, input.number('club_id')))
    const sort = club.channel_groups.length
    const group = { id: ++world.lastId, name: input.text('name'), sort, channels: [] }
    club.channel_groups.push(group)
  },

  'PUT /club/admin/channelGroup': (call) => {
    const place = groupAt(call.world, call.input.number('id'))
    managed(call, place?.club)
    if (place) place.group.name = call.input.text('name')
  },

  'DELETE /club/admin/channelGroup': (call) => {
    const id = call.input.number('id')
    const club = managed(call, groupAt(call.world, id)?.club)
    club.channel_groups = club.channel_groups.filter((group) => group.id !== id)
  },

  'POST /club/admin/channel': (call) => {
    const { world, input } = call
    const place = groupAt(world, input.number('group_id'))
    const club = managed(call, place?.club)
    const name = input.text('name')
    const room_id = ++world.lastId
    addRoom(world, {
      room_id,
      room_name: name,
      club_id: club.id,
      password: input.text('password'),
    })
    place?.group.channels.push({
      id: room_id,
      name,
      type: input.number('type'),
      is_private: input.number('is_private'),
      is_default: 0,
      max_count: 20,
      sort: place.group.channels.length,
      room_id,
    })
  },

  'PUT /club/admin/channel': (call) => {
    const { world, input } = call
    const place = channelAt(world, input.number('id'))
    managed(call, place?.club)
    const room = world.rooms.get(place?.channel.room_id ?? 0)
    if (!place || !room) return
    place.channel.name = input.text('name')
    place.channel.type = input.number('type')
    place.channel.is_private = input.number('is_private')
    if (input.has('sort')) place.channel.sort = input.number('sort')
    place.group.channels.sort((one, other) => one.sort - other.sort)
    room.room_name = place.channel.name
    if (!place.channel.is_private) room.password = ''
    else if (input.text('password')) room.password = input.text('password')
  },

  'DELETE /club/admin/channel': (call) => {
    const id = call.input.number('id')
    const place = channelAt(call.world, id)
    managed(call, place?.club)
    if (place) place.group.channels = place.group.channels.filter((channel) => channel.id !== id)
  },
}
