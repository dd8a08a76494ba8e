// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { useNoticeDetail } from '@/client/clubs/notices/useClubNotices'
import { showToast } from '@/client/core/http/toast'
import { useAppStore } from '@/client/core/stores/app'
import { useOrderUnreadStore } from '@/client/core/stores/orderUnread'
import { useExamOrder } from '@/client/desk/exam/useExamOrder'
import { useSearch } from '@/client/layout/search/useSearch'
import { useGlobalSearch } from '@/client/layout/state/useGlobalSearch'
import { createReportForm } from '@/client/profile/report/reportForm'
import { useUserReport } from '@/client/profile/report/useUserReport'
import RealNameDialog from '@/client/profile/security/RealNameDialog.vue'
import { useCharmExchange } from '@/client/wallet/money/useCharmExchange'
import { useWithdraw } from '@/client/wallet/money/useWithdraw'

vi.mock('@/client/core/http/toast')
vi.mock('@/client/core/http/untilServerAnswers', () => ({ untilServerAnswers: async () => {} }))

const signed = JSON.stringify({ code: 0, msg: '', data: { status: 6 } })
const server = vi.fn(async (call: Request) =>
  call.url.includes('/contract/status') ? new Response(signed) : new Response('', { status: 502 }),
)
vi.stubGlobal('fetch', server)
vi.useFakeTimers()

test.each([
  ['the exchange', () => useCharmExchange(() => {}).start()],
  ['the withdrawal', () => useWithdraw(() => {}).startWithdraw()],
  [
    'a report',
    () => {
      const target = { targetUid: 2 }
      useUserReport().payload = target
      createReportForm(target)
    },
  ],
  [
    'an exam',
    () => {
      const exam = useExamOrder()
      exam.choose({ id: 1, name: '', logo: '', talent_count: 1, games: [] }, 1)
      void exam.apply()
    },
  ],
  ['a notice', () => useNoticeDetail(ref(1)).read({ id: 1 })],
  [
    'the search',
    () => {
      useGlobalSearch().searchOpen = true
      useSearch().keyword.value = '云'
    },
  ],
  ['the count of orders', () => useOrderUnreadStore().refreshPendingAcceptCount()],
  [
    'the code for the real name',
    () => mount(RealNameDialog, { props: { open: false } }).setProps({ open: true }),
  ],
])('%s tells once that it can’t be read, and goes on trying', async (_, open) => {
  setActivePinia(createPinia())
  useAppStore().siteConfig = { ml2zs: 10, ml2rmb: 10 }
  const scope = effectScope()
  scope.run(open)
  await vi.advanceTimersByTimeAsync(1000)
  expect(showToast).toHaveBeenCalled()

  vi.mocked(showToast).mockClear()
  server.mockClear()
  await vi.advanceTimersByTimeAsync(3 * 60_000)
  expect(server.mock.calls.length).toBeGreaterThan(1)
  expect(showToast).not.toHaveBeenCalled()
  scope.stop()
})
