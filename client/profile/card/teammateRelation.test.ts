import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { addTeammate, removeTeammate } from '@/client/core/api/talent'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { showToast } from '@/client/core/http/toast'
import {
  onTeammateRelationChanged,
  type TeammateRelation,
  useTeammateRelation,
} from './teammateRelation'

vi.mock('@/client/core/api/talent')
vi.mock('@/client/core/http/toast')

/** A page that shows the talent, too. */
const page = vi.fn()
onTeammateRelationChanged(page)

beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
})

/** `reread` is what the talent's profile says afterwards; an error when it can't be read. */
function toggle(relation: TeammateRelation, reread: TeammateRelation | Error, yes = true) {
  const talent = { talentId: 7, name: '小满', relation }
  const toggling = useTeammateRelation().toggleRelation(talent, async () => {
    if (reread instanceof Error) throw reread
    return reread
  })
  useAppConfirmDialogHost().close(yes)
  return toggling
}
const offline = new Error('offline')

test.each([
  [1, offline, undefined, '已取消固定队友'],
  [undefined, 0, 0, '队友申请已发送，等待对方确认'],
  [undefined, 1, 1, '已添加固定队友'],
  [undefined, offline, 0, '队友申请已发送，等待对方确认'],
  [0, offline, 1, '已添加固定队友'],
] as const)(
  'from %o, read again as %o, the relation is %o',
  async (relation, reread, next, toast) => {
    await toggle(relation, reread)
    expect(page).toHaveBeenCalledExactlyOnceWith({ talentId: 7, relation: next })
    expect(showToast).toHaveBeenCalledExactlyOnceWith(toast, 'success')
  },
)

test.each([0, 1] as const)('a no or a failure leaves the relation %o', async (relation) => {
  await toggle(relation, 1, false)
  expect(showToast).not.toHaveBeenCalled()

  vi.mocked(addTeammate).mockRejectedValue(new Error('人数已满'))
  vi.mocked(removeTeammate).mockRejectedValue(new Error('人数已满'))
  await toggle(relation, 1)
  expect(showToast).toHaveBeenCalledExactlyOnceWith('人数已满', 'error')
  expect(page).not.toHaveBeenCalled()
})
