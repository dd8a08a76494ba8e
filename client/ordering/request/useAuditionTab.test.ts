import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { nextTick, reactive, ref } from 'vue'
import { showAppConfirm, useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { confirmLeaveForAudition } from '../audition/confirmLeaveForAudition'
import { useAuditionTab } from './useAuditionTab'

vi.mock('../audition/confirmLeaveForAudition')

setActivePinia(createPinia())
const question = useAppConfirmDialogHost()

function openTab() {
  const roomId = ref(0)
  vi.mocked(confirmLeaveForAudition).mockReset()
  vi.mocked(confirmLeaveForAudition).mockImplementation(() => showAppConfirm({ title: '离开？' }))
  const audition = reactive(useAuditionTab(() => roomId.value))
  const say = (agreed: boolean) => {
    question.close(agreed)
    return flushPromises()
  }
  return { roomId, audition, say }
}

test('the room is entered beside the choice, and shown when it is wanted', async () => {
  const { roomId, audition, say } = openTab()
  roomId.value = 8
  await nextTick()
  expect([audition.preparing, audition.prepared]).toEqual([true, false])
  await say(true)
  expect([audition.prepared, audition.tab]).toEqual([true, 'select'])
  await audition.openAudition()
  expect(audition.tab).toBe('audition')
  expect(confirmLeaveForAudition).toHaveBeenCalledTimes(1)

  roomId.value = 0
  await nextTick()
  expect([audition.prepared, audition.tab]).toEqual([false, 'select'])
})

test('who stays in another room is asked again only on a click', async () => {
  const { roomId, audition, say } = openTab()
  roomId.value = 8
  await nextTick()
  void audition.openAudition()
  await say(false)
  roomId.value = 9
  await nextTick()
  expect([audition.prepared, audition.tab]).toEqual([false, 'select'])
  expect(confirmLeaveForAudition).toHaveBeenCalledTimes(1)
  void audition.openAudition()
  await say(true)
  expect(audition.tab).toBe('audition')
})

test('a room that closed during the question is not entered', async () => {
  const { roomId, audition, say } = openTab()
  roomId.value = 8
  await nextTick()
  roomId.value = 0
  await say(true)
  expect(audition.prepared).toBe(false)
})

test('nobody is asked to leave another room for one that has closed', async () => {
  const { roomId } = openTab()
  roomId.value = 8
  await nextTick()
  expect(question.open).toBe(true)
  roomId.value = 0
  await nextTick()
  expect(question.open).toBe(false)
})
