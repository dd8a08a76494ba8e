/*
 * Lists a club's channels and lets its admins change staff, groups and channels. A channel and its
 * room are separate records joined by room_id, so creating, editing and deleting a channel also
 * touches the room. Changes to groups and channels pass through checkManager, mostly by way of
 * managedGroup and managedChannel, which find the target and check the caller's role in one go.
 */
import { type Calls, type MemberCall, Refusal } from '../api/call'
import { clubOf, roleIn } from '../clubs/rules'
import { addRoom, closeRoom } from '../rooms/rules'
import { tellRoom } from '../rooms/signals'

/**
 * Smaller numbers carry more rights: 1 and 2 may do everything, 4 just cs_order, and 3, the role
 * of ordinary members, nothing.
 */
const permissionsOf = (role: number) => ({
  manage_channel: role <= 2,
  manage_role: role <= 2,
  cs_order: role !== 3,
})

export const channelCalls: Calls = {
  'GET /club/channels': ({ world, input }) =>
    world.channelGroups
      .filter(({ club_id }) => club_id === input.number('club_id'))
      .map(({ channels, ...group }) => ({
        ...group,
        list: channels.map((channel) => {
          // A channel may have no room, as with room_id 0; it is still listed, with an online
          // count of 0.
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
    if (!permissionsOf(roleIn(club, user)).manage_role) throw new Refusal('没有设置身份的权限')
    // Taking the target out first means that a new role replaces the old one rather than adding a
    // second entry, which roleIn would not find.
    const others = club.staff.filter((member) => member.uid !== uid)
    const role = input.number('role')
    const work_no = String(others.length + 1).padStart(3, '0')
    // Role 0 is no role of its own: it removes the member from the staff, after which roleIn
    // answers 3.
    club.staff = role === 0 ? others : [...others, { uid, role, work_no }]
    // Goes to all rooms of the club, whether or not the member is in them.
    for (const room of world.rooms.values()) {
      if (room.club_id === club.id) tellRoom(world, room, 'admin_change')
    }
  },

  'POST /club/admin/channelGroup': (call) => {
    const { world, input } = call
    const club_id = input.number('club_id')
    checkManager(call, club_id)
    const sort = world.channelGroups.filter((group) => group.club_id === club_id).length
    const name = input.text('name')
    world.channelGroups.push({ id: ++world.lastId, club_id, name, sort, channels: [] })
  },

  'PUT /club/admin/channelGroup': (call) => {
    // The lookup runs before the assignment, so a refusal leaves the name as it was.
    managedGroup(call, call.input.number('id')).name = call.input.text('name')
  },

  'DELETE /club/admin/channelGroup': (call) => {
    const group = managedGroup(call, call.input.number('id'))
    call.world.channelGroups = call.world.channelGroups.filter((other) => other !== group)
  },

  'POST /club/admin/channel': (call) => {
    const { world, input } = call
    // These channels are the group's own array, so the push below changes the group itself.
    const { club_id, channels } = managedGroup(call, input.number('group_id'))
    // Channel and room share this one id.
    const room_id = ++world.lastId
    const name = input.text('name')
    addRoom(world, { room_id, room_name: name, club_id, password: input.text('password') })
    channels.push({
      id: room_id,
      name,
      type: input.number('type'),
      is_private: input.number('is_private'),
      is_default: 0,
      max_count: 20,
      sort: channels.length,
      room_id,
    })
  },

  'PUT /club/admin/channel': (call) => {
    const { world, input } = call
    const { group, channel } = managedChannel(call)
    channel.name = input.text('name')
    channel.type = input.number('type')
    channel.is_private = input.number('is_private')
    // Unlike the fields above, which are overwritten each time, the position stays when the
    // request leaves it out.
    if (input.has('sort')) channel.sort = input.number('sort')
    // The sort is stable, so channels with equal numbers keep their order.
    group.channels.sort((one, other) => one.sort - other.sort)
    const room = world.rooms.get(channel.room_id)
    // Without a room the channel's own changes still stand; there is just nothing to carry over.
    if (!room) return
    room.room_name = channel.name
    const password = input.text('password')
    // A public channel loses its password. A private one with an empty password in the request
    // keeps the old one, while a new password also empties the set of those admitted under the
    // old.
    if (!channel.is_private) room.password = ''
    else if (password) Object.assign(room, { password, admitted: new Set() })
  },

  'DELETE /club/admin/channel': (call) => {
    const { group, channel } = managedChannel(call)
    group.channels = group.channels.filter((other) => other !== channel)
    // The room goes too; otherwise it would stay in the world with no channel leading to it.
    closeRoom(call.world, channel.room_id)
  },
}

function checkManager({ world, user }: MemberCall, clubId: number) {
  if (!permissionsOf(roleIn(clubOf(world, clubId), user)).manage_channel) {
    throw new Refusal('没有管理频道的权限')
  }
}

/** A channel group of a club whose channels the caller may manage. */
function managedGroup(call: MemberCall, id: number) {
  const group = call.world.channelGroups.find((group) => group.id === id)
  if (!group) throw new Refusal('频道分组不存在')
  checkManager(call, group.club_id)
  return group
}

/**
 * The request names no group, so all groups are searched. Going through managedGroup then adds the
 * check of the caller's rights in the club that owns the channel.
 */
function managedChannel(call: MemberCall) {
  const id = call.input.number('id')
  for (const group of call.world.channelGroups) {
    const channel = group.channels.find((channel) => channel.id === id)
    if (channel) return { group: managedGroup(call, group.id), channel }
  }
  throw new Refusal('频道不存在')
}
