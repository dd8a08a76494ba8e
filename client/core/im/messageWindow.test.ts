/*
 * Checks, with login and toasts mocked, that a rejected login reaches the user as a readable
 * toast.
 */
import { expect, test, vi } from 'vitest'
import { eventually } from '@/standins/eventually'
import { showToast } from '../http/toast'
import { ensureImLogin } from './client'
import { openMessageWindowFor } from './messageWindow'

vi.mock('../http/toast')
vi.mock('./client')

test('a relay that fails is told in words for the user', async () => {
  const failure = new Error("Error invoking remote method 'im:request': Error: IM 请求超时")
  vi.mocked(ensureImLogin).mockRejectedValue(failure)
  openMessageWindowFor()
  // openMessageWindowFor returns nothing to await, so the assertion is retried until the toast
  // appears.
  await eventually(() =>
    expect(showToast).toHaveBeenCalledWith('消息服务异常，请稍后重试', 'error'),
  )
})
