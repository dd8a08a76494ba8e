import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { useUserStore } from '@/client/core/stores/user'
import { useSelfIdentity } from './useSelfIdentity'

test('whose uid is the user’s display id is somebody else', () => {
  setActivePinia(createPinia())
  useUserStore().profile = { uid: 7, custom_id: '8' }
  const { isSelf } = useSelfIdentity()
  expect([7, 8].map((uid) => isSelf({ id: String(uid) }))).toEqual([true, false])
})
