import { beforeEach, expect, test, vi } from 'vitest'
import { showToast } from '@/client/core/http/toast'
import { setTalentFollow } from '../talents/talentApi'
import { onTalentFollowChanged, useTalentFollow } from './useTalentFollow'

vi.mock('@/client/core/http/toast')
vi.mock('../talents/talentApi')
beforeEach(() => void vi.clearAllMocks())

test.each([
  [0, 1, '已关注达人'],
  [1, 0, '已取消关注'],
])('from %i it turns to %i everywhere, and says "%s"', async (current, next, text) => {
  const heard = vi.fn()
  const { off } = onTalentFollowChanged(heard)
  expect(await useTalentFollow().toggleFollow(10002, current)).toBe(next)
  expect(showToast).toHaveBeenCalledWith(text, 'success')
  expect(heard).toHaveBeenCalledExactlyOnceWith({ uid: 10002, followed: next })
  off()
})

test('one press counts until it is answered, and a failed one changes nothing', async () => {
  const { submitting, toggleFollow } = useTalentFollow()
  vi.mocked(setTalentFollow).mockRejectedValueOnce(new Error('busy'))
  const first = toggleFollow(10002, 0)
  expect([submitting.value, await toggleFollow(10002, 0)]).toEqual([true, undefined])
  expect([await first, submitting.value]).toEqual([undefined, false])
  expect([await toggleFollow(0, 0), await toggleFollow(Number.NaN, 0)]).toEqual([
    undefined,
    undefined,
  ])
  expect(setTalentFollow).toHaveBeenCalledTimes(1)
  expect(showToast).not.toHaveBeenCalled()
})
