import { expect, test } from 'vitest'
import { requestVoiceLeaveChoice, useVoiceLeaveConfirm } from './useVoiceLeaveConfirm'

const { open, pendingConfirm, resolve, onOpenChange } = useVoiceLeaveConfirm()

test('the button that closes the dialog answers, not the closing', async () => {
  const choice = requestVoiceLeaveChoice()
  onOpenChange(false)
  resolve('float')
  expect(await choice).toBe('float')
  expect(open.value).toBe(false)
})

test('closing without a choice cancels', async () => {
  const choice = requestVoiceLeaveChoice()
  onOpenChange(false)
  expect(await choice).toBe('cancel')
})

test('a newer question cancels the older one and stays open itself', async () => {
  const older = requestVoiceLeaveChoice()
  onOpenChange(false)
  const newer = requestVoiceLeaveChoice({ allowFloat: false, description: '切换俱乐部' })
  expect(await older).toBe('cancel')
  await new Promise((done) => setTimeout(done, 5))
  expect(pendingConfirm.value).toMatchObject({ allowFloat: false, description: '切换俱乐部' })
  resolve('leave')
  expect(await newer).toBe('leave')
})
