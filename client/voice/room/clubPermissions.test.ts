import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { getVoiceRoomInfo } from '@/client/core/api/voice'
import type { VoiceRoomInfo } from '@/client/core/api/voiceRecords'
import { ApiError } from '@/client/core/http/request'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { useClubAdminRole, useMemberPermissions } from './clubPermissions'
import { type ClubAdminRoleInfo, getMyClubRole } from './clubRole'
import { useRoomInfoRefresh } from './useRoomInfoRefresh'

vi.mock('@/client/core/api/voice')
vi.mock('@/client/core/http/untilServerAnswers')
vi.mock('./clubRole', async (original) => ({
  ...(await original<object>()),
  getMyClubRole: vi.fn(),
}))

/** Calls that are answered by hand, in any order. */
function answerByHand<Answer>(call: (...sent: never[]) => Promise<Answer>) {
  const answers: ((answer: Answer) => Promise<void>)[] = []
  vi.mocked(call).mockImplementation(
    () =>
      new Promise((resolve) => {
        answers.push(async (answer) => {
          resolve(answer)
          await new Promise(setImmediate)
        })
      }),
  )
  return answers
}

test('rights in one club are none in the next, however late the answers come', async () => {
  const answers = answerByHand(getMyClubRole)
  const clubId = ref(1)
  const { load, isSuperAdmin, canManageChannel } = useClubAdminRole(() => clubId.value)
  const rights = () => [isSuperAdmin.value, canManageChannel.value]
  const admin: ClubAdminRoleInfo = { role: 1, permissions: { manage_channel: true } }

  void load()
  await answers[0]?.(admin)
  expect(rights()).toEqual([true, true])
  clubId.value = 2
  expect(rights()).toEqual([false, false])

  void load()
  clubId.value = 1
  void load()
  await answers[2]?.({ role: 3, permissions: { manage_channel: 1 } })
  await answers[1]?.(admin)
  expect(rights()).toEqual([false, false])
})

test('a role that can’t be read gives no rights until it can, and takes none', async () => {
  vi.useFakeTimers()
  const unanswered = new ApiError(-1, '网络异常')
  vi.mocked(getMyClubRole).mockResolvedValue({ role: 1 }).mockRejectedValueOnce(unanswered)
  const { load, isSuperAdmin } = useClubAdminRole(() => 1)
  await load()
  expect(isSuperAdmin.value).toBe(false)
  await vi.advanceTimersByTimeAsync(2000)
  expect(isSuperAdmin.value).toBe(true)
  vi.mocked(getMyClubRole).mockRejectedValueOnce(unanswered)
  await load()
  expect(isSuperAdmin.value).toBe(true)
  vi.mocked(getMyClubRole).mockRejectedValueOnce(new ApiError(1, '不是成员'))
  await load()
  expect(isSuperAdmin.value).toBe(false)
  vi.useRealTimers()
})

test('what a room says of itself reaches neither the next room nor overtakes later news', async () => {
  const answers = answerByHand(getVoiceRoomInfo)
  let roomId = 900
  const roomInfo = ref<VoiceRoomInfo | null>({ room_name: '深夜开黑' })
  const { refreshRoomInfo } = useRoomInfoRefresh({
    getRoomId: () => roomId,
    roomInfo,
    reloadClubRole: async () => {},
  })
  void refreshRoomInfo()
  void refreshRoomInfo()
  await answers[1]?.({ room_name: '清晨开黑' })
  await answers[0]?.({ room_name: '傍晚开黑' })
  expect(roomInfo.value?.room_name).toBe('清晨开黑')

  void refreshRoomInfo()
  roomId = 901
  await answers[2]?.({ room_name: '深夜开黑' })
  expect(roomInfo.value?.room_name).toBe('清晨开黑')
})

const superAdmin = { role: 1, permissions: { manage_channel: true, cs_order: true } }
const admin = { role: 2, permissions: { manage_channel: true } }
const agent = { role: 4, permissions: { cs_order: true } }
const [isSelf, isSuper, isSeated] = [{ id: 'self' }, { roleLevel: 1 }, { onMic: true }]
const everything = [
  'manageChannel',
  'setRoomAdmin',
  'setCustomerService',
  'csOrderFor',
  'inviteToMic',
]

test.each([
  [superAdmin, {}, everything],
  [superAdmin, isSeated, [...everything.slice(0, 4), 'kickFromMic']],
  [superAdmin, isSuper, ['csOrderFor']],
  [superAdmin, isSelf, []],
  [admin, {}, ['manageChannel', 'setCustomerService', 'inviteToMic']],
  [agent, isSuper, ['csOrderFor']],
  [{ role: 3 }, {}, []],
])('with the role %j, a member %j allows %j', async (role, known, allowed) => {
  vi.mocked(getMyClubRole).mockResolvedValue(role)
  const club = useClubAdminRole(() => 1)
  const may = useMemberPermissions(club, ({ id }) => id === 'self')
  await club.load()
  const member: RoomMemberView = {
    id: '5',
    name: '',
    role: '',
    roleLevel: 3,
    avatar: '',
    presence: 'online',
    ...known,
  }
  expect(
    Object.entries({
      manageChannel: may.canManageChannelMember,
      setRoomAdmin: may.canSetRoomAdminMember,
      setCustomerService: may.canSetCustomerServiceMember,
      csOrderFor: may.canCsOrderForMember,
      inviteToMic: may.canInviteMemberToMic,
      kickFromMic: may.canKickMemberFromMic,
    }).flatMap(([name, test]) => (test(member) ? name : [])),
  ).toEqual(allowed)
})
