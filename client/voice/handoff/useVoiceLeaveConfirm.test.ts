import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { requestVoiceLeaveChoice, useVoiceLeaveConfirm } from './useVoiceLeaveConfirm'

setActivePinia(createPinia())
const asked = useVoiceLeaveConfirm()

test('the button that closes the dialog answers, not the closing', async () => {
  const choice = requestVoiceLeaveChoice()
  asked.onOpenChange(false)
  asked.resolve('float')
  expect(await choice).toBe('float')
  expect(asked.open).toBe(false)
})

test('closing without a choice cancels', async () => {
  const choice = requestVoiceLeaveChoice()
  asked.onOpenChange(false)
  expect(await choice).toBe('cancel')
})

test('a newer question cancels the older one and stays open itself', async () => {
  const older = requestVoiceLeaveChoice()
  asked.onOpenChange(false)
  const newer = requestVoiceLeaveChoice({ allowFloat: false, description: '切换俱乐部' })
  expect(await older).toBe('cancel')
  await new Promise((done) => setTimeout(done, 5))
  expect(asked.pendingConfirm).toMatchObject({ allowFloat: false, description: '切换俱乐部' })
  asked.resolve('leave')
  expect(await newer).toBe('leave')
})
