import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { showToast } from '@/client/core/http/toast'
import { getImGroupMemberList } from '@/client/core/im/client'
import { delay } from '@/shared/utils/delay'
import { eventually } from '@/standins/eventually'
import { useGroupMembers } from './useGroupMembers'

vi.mock('@/client/core/http/toast', () => ({ showToast: vi.fn() }))
vi.mock('@/client/core/im/client', () => ({ getImGroupMemberList: vi.fn() }))
const memberList = vi.mocked(getImGroupMemberList)

beforeEach(() => {
  vi.clearAllMocks()
})

const page = (from: number, size: number) =>
  Array.from({ length: size }, (_, place) => ({ userID: `t_${from + place}` }))

function openGroup() {
  const isOpen = ref(true)
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const group = { conversationId: 'g', conversationType: 'GROUP' } as const
  return { isOpen, members: scope.run(() => useGroupMembers(group, () => isOpen.value)) }
}

test.each([undefined, '', 0, 200])('a group ends with the offset %o', async (last) => {
  memberList.mockImplementation(async ({ offset = 0 }) => ({
    memberList: page(Number(offset) + 1, offset === 200 ? 30 : 100),
    offset: offset === 200 ? last : Number(offset) + 100,
  }))
  const { members } = openGroup()
  await eventually(() => expect(members?.value).toHaveLength(230))
  expect(memberList).toHaveBeenCalledTimes(3)
  expect(members?.value.at(-1)).toMatchObject({ id: 't_230', uid: 230, name: 't_230' })
})

test('offsets that never end stop after 50 pages', async () => {
  memberList.mockImplementation(async ({ offset = 0 }) => ({
    memberList: page(1, 1),
    offset: Number(offset) + 1,
  }))
  const { members } = openGroup()
  await eventually(() => expect(members?.value).toHaveLength(50))
  await nextTick()
  expect(memberList).toHaveBeenCalledTimes(50)
})

test('only a group that is still open says that its members are missing', async () => {
  memberList.mockImplementation(async () => {
    await delay(5)
    throw new Error('IM 请求超时')
  })
  const { isOpen } = openGroup()
  isOpen.value = false
  await delay(20)
  expect(showToast).not.toHaveBeenCalled()
  isOpen.value = true
  await eventually(() =>
    expect(showToast).toHaveBeenCalledWith('群成员加载失败，暂时无法使用 @', 'error'),
  )
})
