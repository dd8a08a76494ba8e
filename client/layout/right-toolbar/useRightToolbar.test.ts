import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { useRightToolbar } from './useRightToolbar'

vi.mock('@/client/im/unread/useTitleBarIndicators', () => ({
  useTitleBarIndicators: () => ({ messageUnreadCount: ref(0), orderUnreadCount: ref(0) }),
}))

test('of orders and exams, one takes the place of the other', () => {
  setActivePinia(createPinia())
  const { entries } = useRightToolbar()
  for (const chosen of ['order', 'exam', 'order']) {
    entries.value.find(({ key }) => key === chosen)?.onClick()
    const open = entries.value.filter(({ highlighted }) => highlighted)
    expect(open.map(({ key }) => key)).toEqual([chosen])
  }
})
