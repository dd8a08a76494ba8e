// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { ApiError } from '@/client/core/http/request'
import { mapChannelGroups } from '@/client/voice/members/channels'
import { createClubChannel, deleteClubChannelGroup, updateClubChannel } from '../channelApi'
import { useChannelAdminDialog } from './useChannelAdminDialog'

vi.mock('../channelApi')
beforeEach(() => {
  for (const call of [createClubChannel, deleteClubChannelGroup, updateClubChannel]) {
    vi.mocked(call).mockReset().mockResolvedValue(null)
  }
})

const [group] = mapChannelGroups([
  { id: 4, name: '开黑房', list: [{ id: 31, name: '一车', type: 2, is_private: 1, room_id: 901 }] },
])
const [channel] = group?.channels ?? []
if (!group || !channel) throw new Error('The channels can’t be read')

const groups = ref([group])

function openAdmin(
  canManage = true,
  onUpdated = (): Promise<void> => Promise.reject(new Error('断开')),
) {
  const admin = useChannelAdminDialog({
    getClubId: () => 1,
    groups,
    canManageChannel: ref(canManage),
    onUpdated,
  })
  return { ...admin, fill: (fields: object) => Object.assign(admin.form.value, fields) }
}

const locked = { name: '二车', isPrivate: '1' }
test.each([
  [{ name: '  ' }, '请输入名称'],
  [locked, '加密频道需要填写密码'],
  [{ ...locked, password: '    ' }, '加密频道需要填写密码'],
  [{ ...locked, password: '123' }, '密码需要 4-20 位'],
  [{ ...locked, password: '1'.repeat(21) }, '密码需要 4-20 位'],
  [{ ...locked, password: '1'.repeat(20) }, ''],
  [{ name: '二车', password: '123' }, ''],
])('a new channel %j is refused with "%s"', async (fields, mistake) => {
  const { openCreateChannel, fill, submit, error, open } = openAdmin()
  openCreateChannel(group)
  fill(fields)
  await submit()
  expect(error.value).toBe(mistake)
  expect(createClubChannel).toHaveBeenCalledTimes(mistake ? 0 : 1)
  // Also closes when the channels can't be read again: the change was made.
  expect(open.value).toBe(mistake !== '')
})

test('a channel that is there although the answer got lost isn’t asked for again', async () => {
  const made = { ...group, channels: [channel, { ...channel, id: '32', name: '二车' }] }
  const { openCreateChannel, fill, submit, open, error } = openAdmin(true, async () => {
    groups.value = [made]
  })
  openCreateChannel(group)
  fill({ name: '二车' })
  vi.mocked(createClubChannel).mockRejectedValueOnce(new ApiError(-1, '网络异常'))
  await submit()
  expect([open.value, error.value]).toEqual([false, ''])
  expect(createClubChannel).toHaveBeenCalledOnce()
})

test('an edited channel keeps its password and its place, unless they are given', async () => {
  const { openEditChannel, fill, submit } = openAdmin()
  const sent = () => JSON.parse(JSON.stringify(vi.mocked(updateClubChannel).mock.lastCall?.[0]))
  openEditChannel(channel)
  await submit()
  const known = { id: 31, name: '一车', type: 2, is_private: 1, status: 1 }
  expect(sent()).toEqual(known)

  openEditChannel(channel)
  fill({ password: '8888', sort: 3 })
  await submit()
  expect(sent()).toEqual({ ...known, password: '8888', sort: 3 })
})

test('an open channel can’t be locked without a password', async () => {
  const { openEditChannel, fill, submit, error } = openAdmin()
  openEditChannel({ ...channel, locked: false })
  fill({ isPrivate: '1' })
  await submit()
  expect(error.value).toBe('加密频道需要填写密码')
  fill({ password: '8888' })
  await submit()
  expect(updateClubChannel).toHaveBeenCalledOnce()
})

test('only an empty group can be deleted, and only by whoever may', async () => {
  const empty = { ...group, channels: [] }
  const owner = openAdmin()
  owner.openDeleteGroup(group)
  expect(owner.deleteOpen.value).toBe(false)
  const member = openAdmin(false)
  member.openDeleteGroup(empty)
  await member.confirmDelete()
  expect(deleteClubChannelGroup).not.toHaveBeenCalled()

  owner.openDeleteGroup(empty)
  await Promise.all([owner.confirmDelete(), owner.confirmDelete()])
  await owner.confirmDelete()
  expect(deleteClubChannelGroup).toHaveBeenCalledTimes(1)
})
