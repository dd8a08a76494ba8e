import { expect, test, vi } from 'vitest'
import { toast } from 'vue-sonner'
import { showToast } from './toast'

vi.mock('vue-sonner', () => ({ toast: { error: vi.fn() } }))

test('a text of blanks is no toast, and one that still stands is shown on, not twice', () => {
  showToast('  ', 'error')
  for (const text of [' 好 ', '再见', '好']) showToast(text, 'error')
  const look = { duration: 3000, closeButton: false }
  expect(vi.mocked(toast.error).mock.calls).toEqual([
    ['好', { id: 1, ...look }],
    ['再见', { id: 2, ...look }],
    ['好', { id: 1, ...look }],
  ])
})
