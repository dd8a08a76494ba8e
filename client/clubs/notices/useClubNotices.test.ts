import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { getClubNotice, getClubNotices } from '../clubApi'
import { useClubNotices, useNoticeDetail } from './useClubNotices'

vi.mock('../clubApi')

const page = (...ids: number[]) => ({ total: 25, list: ids.map((id) => ({ id })) })

test('further pages belong to the list that is shown, whatever has been typed since', async () => {
  vi.mocked(getClubNotices).mockResolvedValueOnce(page(1)).mockResolvedValueOnce(page())
  const { notices, search, loadMore, load } = useClubNotices(ref(3))
  await flushPromises()
  search.value = 'x'
  await loadMore()
  const asked = () => vi.mocked(getClubNotices).mock.lastCall?.[0]
  expect(asked()).toEqual({ club_id: 3, page: 2, size: 10 })

  vi.mocked(getClubNotices).mockRejectedValueOnce(new Error('断网')).mockResolvedValue(page(2))
  await loadMore()
  await loadMore()
  expect(asked()).toMatchObject({ page: 2 })
  expect(notices.value).toEqual([{ id: 1 }, { id: 2 }])

  await load()
  expect(asked()).toEqual({ club_id: 3, page: 1, size: 10, keywords: 'x' })

  vi.mocked(getClubNotices).mockRejectedValueOnce(new Error('断网'))
  await load()
  expect(notices.value).toEqual([{ id: 2 }])
})

test('a notice that comes again on the next page is shown once', async () => {
  const answers = [
    { ...page(2, 1), total: 3 },
    { ...page(1), total: 3 },
  ]
  for (const answer of answers) vi.mocked(getClubNotices).mockResolvedValueOnce(answer)
  const { notices, hasMore, loadMore } = useClubNotices(ref(3))
  await flushPromises()
  await loadMore()
  expect([notices.value, hasMore.value]).toEqual([[{ id: 2 }, { id: 1 }], false])
})

test('a slow answer never shows another notice than the one opened last', async () => {
  const answers: ((notice: { id: number; content: string }) => void)[] = []
  vi.mocked(getClubNotice).mockImplementation(() => new Promise((done) => answers.push(done)))
  const { notice, loading, read } = useNoticeDetail(ref(3))
  void read({ id: 1 })
  void read({ id: 2 })
  answers[1]?.({ id: 2, content: '二' })
  answers[0]?.({ id: 1, content: '一' })
  await flushPromises()
  expect(notice.value).toEqual({ id: 2, content: '二' })
  expect(loading.value).toBe(false)
})
