// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getCurrentUserInfo, getHobbyList } from '@/client/core/api/user'
import { useUserStore } from '@/client/core/stores/user'
import { updateUserInfo } from './basicInfoApi'
import { useBasicInfoForm } from './useBasicInfoForm'

vi.mock('@/client/core/http/toast')
vi.mock('@/client/core/api/user')
vi.mock('./basicInfoApi', async (original) => ({ ...(await original()), updateUserInfo: vi.fn() }))

test('the form shows what the server has kept, and what is typed meanwhile stays', async () => {
  setActivePinia(createPinia())
  const profile = { uid: 1, nickname: '小鹿', signature: '求带飞', school: '江城大学' }
  useUserStore().profile = profile
  vi.mocked(getHobbyList).mockResolvedValue({ list: [] })
  vi.mocked(getCurrentUserInfo).mockImplementation(async () => ({ ...profile }))
  let page = {} as ReturnType<typeof useBasicInfoForm>
  mount({
    setup() {
      page = useBasicInfoForm()
      return () => null
    },
  })
  const { form, saveBasicInfo } = page

  form.signature = ''
  vi.mocked(updateUserInfo).mockRejectedValueOnce(new Error('服务繁忙'))
  await saveBasicInfo()
  await useUserStore().refreshProfile()
  expect(form.signature).toBe('')

  vi.mocked(updateUserInfo).mockClear()
  const saving = saveBasicInfo()
  // Whoever has never chosen "单身" says so, too.
  const sent = { signature: '', emotion_status: 1 }
  expect(updateUserInfo).toHaveBeenCalledWith(sent, expect.anything())
  form.school = '湖城大学'
  await saving
  await flushPromises()
  expect(form).toMatchObject({ signature: '求带飞', school: '湖城大学' })
})
