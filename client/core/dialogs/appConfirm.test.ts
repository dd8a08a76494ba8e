import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { showAppConfirm, showAppConfirmWithChoice, useAppConfirmDialogHost } from './appConfirm'

setActivePinia(createPinia())
const host = useAppConfirmDialogHost()
const turn = () => new Promise((resolve) => setTimeout(resolve))

test('a newer question answers the older one and stays open itself', async () => {
  const first = showAppConfirm({ title: '一' })
  // The dialog reports the closing of the first while the second is already asked.
  host.onOpenChange(false)
  const second = showAppConfirm({ title: '二' })
  await expect(first).resolves.toBe(false)
  await turn()
  expect([host.open, host.pendingConfirm?.title]).toEqual([true, '二'])

  host.onOpenChange(false)
  host.close(true)
  await expect(second).resolves.toBe(true)
})

test('Escape declines and still tells what was ticked', async () => {
  const answer = showAppConfirmWithChoice({ title: '问', checkbox: { label: '不再提醒' } })
  host.setChecked(true)
  host.onOpenChange(false)
  await expect(answer).resolves.toEqual({ confirmed: false, checked: true })
  expect(host.open).toBe(false)
})
