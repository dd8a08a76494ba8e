import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { addTeammate } from '@/client/core/api/talent'
import { getUserInfoById } from '@/client/core/api/user'
import type { UserInfo } from '@/client/core/api/userRecords'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { tellRefusedChange } from '@/client/core/http/failedChange'
import { setTalentFollow } from '../talents/talentApi'
import { useTalentProfile } from './useTalentProfile'

vi.mock('@/client/core/api/user')
vi.mock('@/client/core/api/talent')
vi.mock('@/client/core/http/toast')
vi.mock('@/client/wallet/appearance/appearanceApi')
vi.mock('../talents/talentApi')

beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
})

const talentOf = (uid: number): UserInfo => ({ uid, talent: { id: uid + 500, club_id: 3 } })

function open(clubId = 3, first = 1) {
  const uid = ref(first)
  const page = effectScope().run(() => useTalentProfile(ref(clubId), uid))
  if (!page) throw new Error('no scope')
  return { ...page, uid }
}

/** Leaves the next call unanswered until the test says what becomes of it. */
function hold<Answer>(call: (...input: never[]) => Promise<Answer>) {
  let settle!: { resolve: (answer: Answer) => void; reject: (failure: Error) => void }
  const held = new Promise<Answer>((resolve, reject) => (settle = { resolve, reject }))
  vi.mocked(call).mockReturnValueOnce(held)
  return settle
}

test.each([
  [0, 1, undefined, '缺少俱乐部或用户参数'],
  [3, 0, undefined, '缺少俱乐部或用户参数'],
  [3, 1, { uid: 1 }, '该用户不是达人或资料不可用'],
  [4, 1, talentOf(1), '达人不属于当前俱乐部'],
  [3, 1, new Error('offline'), '加载达人资料失败'],
])('club %i, user %i, answer %j: %s', async (clubId, uid, answer, text) => {
  vi.mocked(getUserInfoById).mockImplementation(async () => {
    if (answer instanceof Error) throw answer
    return answer
  })
  const { profile, error } = open(clubId, uid)
  await flushPromises()
  expect([profile.value, error.value]).toEqual([undefined, text])
  expect(getUserInfoById).toHaveBeenCalledTimes(answer ? 1 : 0)
})

test.each(['answer', 'failure'])('the late %s for an earlier talent is dropped', async (kind) => {
  const earlier = hold(getUserInfoById)
  const { profile, uid } = open()
  vi.mocked(getUserInfoById).mockResolvedValueOnce(talentOf(2))
  uid.value = 2
  await flushPromises()
  if (kind === 'answer') earlier.resolve(talentOf(1))
  else earlier.reject(new Error('offline'))
  await flushPromises()
  expect(profile.value?.uid).toBe(2)
})

test('what the user did with one talent never shows with the next', async () => {
  vi.mocked(getUserInfoById).mockImplementation(async ({ id }) => talentOf(Number(id)))
  const followed = hold(setTalentFollow)
  const applied = hold(addTeammate)
  const { profile, uid, follow, toggleTeammateRelation } = open()
  await flushPromises()
  if (!profile.value) throw new Error('no talent')
  const actions = [follow(profile.value), toggleTeammateRelation(profile.value)]
  useAppConfirmDialogHost().close(true)

  uid.value = 2
  await flushPromises()
  followed.resolve()
  applied.resolve(null)
  await Promise.all(actions)
  expect(profile.value).toMatchObject({ uid: 2, relation: undefined, talent: { is_follow: 0 } })
})

test('a refusal shows how the talent stands to the user by now', async () => {
  const mate = { ...talentOf(1), is_mutual: 1 }
  vi.mocked(getUserInfoById).mockResolvedValue(mate)
  const { profile } = open()
  await flushPromises()
  expect(profile.value?.relation).toBe(1)
  vi.mocked(getUserInfoById).mockResolvedValue(talentOf(1))
  tellRefusedChange('/talent/teammate')
  await flushPromises()
  expect(profile.value?.relation).toBeUndefined()
})
