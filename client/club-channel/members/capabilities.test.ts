import { expect, test, vi } from 'vitest'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { useClubAdminRole } from '@/client/voice/room/clubPermissions'
import { getMyClubRole } from '@/client/voice/room/clubRole'
import { useMemberCapabilities } from './capabilities'

vi.mock('@/client/voice/room/clubRole', async (original) => ({
  ...(await original<object>()),
  getMyClubRole: vi.fn(),
}))

const members = {
  self: { id: 'self', roleLevel: 3 },
  owner: { roleLevel: 1 },
  admin: { roleLevel: 2, onMic: true },
  agent: { roleLevel: 4 },
  member: { roleLevel: 3, onMic: true },
  guest: {},
}
type Who = keyof typeof members
const everybody: Who[] = ['owner', 'admin', 'agent', 'member', 'guest']
const manageable: Who[] = ['admin', 'agent', 'member', 'guest']
const channelRights = {
  kickFromRoom: manageable,
  inviteToMic: ['agent', 'guest'],
  moveOffMic: ['admin', 'member'],
  moveToChannel: everybody,
}

test.each([
  [
    'the owner',
    { role: 1, permissions: { manage_channel: true, cs_order: true } },
    {
      ...channelRights,
      manageRole: manageable,
      setCustomerService: manageable,
      csPlaceOrder: everybody,
    },
  ],
  [
    'an administrator',
    { role: 2, permissions: { manage_channel: true } },
    { ...channelRights, setCustomerService: manageable },
  ],
  [
    'customer service',
    { role: 4, permissions: { cs_order: true } },
    { csPlaceOrder: everybody, moveToChannel: everybody },
  ],
  [
    'a member who manages channels',
    { role: 3, permissions: { manage_channel: true } },
    channelRights,
  ],
  ['a member', { role: 3 }, {}],
])('what %s may do, and to whom', async (_who, role, expected) => {
  vi.mocked(getMyClubRole).mockResolvedValue(role)
  const clubRole = useClubAdminRole(() => 1)
  await clubRole.load()
  const capabilitiesOf = useMemberCapabilities(clubRole, ({ id }) => id === 'self')

  const allowed: Record<string, string[]> = {}
  for (const [who, known] of Object.entries(members)) {
    const capabilities = capabilitiesOf({ id: who, ...known } as RoomMemberView)
    for (const [name, holds] of Object.entries(capabilities)) {
      if (holds) allowed[name] = [...(allowed[name] ?? []), who]
    }
  }
  expect(allowed).toEqual({ self: ['self'], ...expected })
})
