// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { getImUserId } from '@/client/core/im/client'
import { forgetDrafts, storedDraft } from './drafts'

vi.mock('@/client/core/im/client')

test('whoever leaves a shared computer takes only the own drafts along', () => {
  const draft = storedDraft('c2c')
  const draftOf = (user: string) => {
    vi.mocked(getImUserId).mockReturnValue(user)
    return draft
  }
  draftOf('t_1').write('马上到')
  draftOf('t_10').write('在吗')
  forgetDrafts('t_1')
  expect([draftOf('t_1').read(), draftOf('t_10').read()]).toEqual([null, '在吗'])
})
