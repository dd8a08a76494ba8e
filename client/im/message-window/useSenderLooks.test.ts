import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getUserInfoById } from '@/client/core/api/user'
import { eventually } from '@/standins/eventually'
import type { ChatMessage, FeedItem } from '../model/chatTypes'
import { useSenderLooks } from './useSenderLooks'

vi.mock('@/client/core/api/user', () => ({ getUserInfoById: vi.fn() }))

const said = (id: string): FeedItem => {
  const member = { id: 't_7', uid: 7, name: '小满' }
  return { type: 'message', id, message: { id, member } as ChatMessage }
}
const levelsOf = (items: readonly FeedItem[]) =>
  items.map((item) => item.type === 'message' && item.message.member.memberLevel)

test('a message is changed by how its sender looks, and not by the messages after it', async () => {
  setActivePinia(createPinia())
  vi.mocked(getUserInfoById).mockResolvedValue({ level: 26 } as never)
  const looks = useSenderLooks()
  const [first, second] = [said('1'), said('2')]
  looks.lookUpSenders([first])
  const [before] = looks.withLooks([first])
  expect(looks.withLooks([first, second])[0]).toBe(before)

  await eventually(() => expect(levelsOf(looks.withLooks([first, second]))).toEqual([26, 26]))
})
