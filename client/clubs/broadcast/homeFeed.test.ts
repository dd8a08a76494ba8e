import { expect, test, vi } from 'vitest'
import { request } from '@/client/core/http/request'
import { getHomeFeed, parseHomeFeedItem, truncateName } from './homeFeed'

const sender = { uid: 1, nickname: ' 小鹿 ', avatar: 'a.png' }
const receiver = { nickname: '星野辰' }
const gift = {
  id: 5,
  type: 1,
  created_at: '2027-01-01 20:00',
  content: { sender, receiver, gift: { name: '星愿瓶' }, quantity: 66, total_value: 0 },
}
const vip = { id: 6, type: 2, content: { user: sender, new_vip: { id: 4, name: '铂金' } } }

test('a gift and a VIP level are read with what came of them', () => {
  expect(parseHomeFeedItem(gift)).toEqual({
    id: 5,
    type: 1,
    createdAt: '2027-01-01 20:00',
    sender: { uid: 1, nickname: '小鹿', avatar: 'a.png' },
    receiver: { uid: undefined, nickname: '星野辰', avatar: '' },
    gift: { name: '星愿瓶', icon: '' },
    quantity: 66,
    totalValue: 1,
  })
  expect(parseHomeFeedItem(vip)).toMatchObject({
    user: { nickname: '小鹿' },
    oldVipId: undefined,
    newVip: { id: 4, name: '铂金', icon: '' },
  })
})

test.each([
  { ...gift, id: undefined },
  { ...gift, type: 9 },
  { ...gift, content: { ...gift.content, receiver: { nickname: ' ' } } },
  { ...vip, content: {} },
])('%o is no broadcast', (row) => expect(parseHomeFeedItem(row)).toBeUndefined())

test('bad rows are left out', async () => {
  const get = vi.spyOn(request, 'get')
  get.mockResolvedValue({ list: [gift, {}, vip], total: 35 })
  expect(await getHomeFeed({ size: 10 })).toMatchObject({ total: 35, list: [{ id: 5 }, { id: 6 }] })
  get.mockResolvedValue({ list: [gift, {}] })
  expect(await getHomeFeed({ size: 10 })).toMatchObject({ total: 1 })
})

test.each([
  ['一二三四五六七八九十一二三四五六七八九十', '一二三四五六七八九十一二三四五六七八九十'],
  ['一二三四五六七八九十一二三四五六七八九十一', '一二三四五六七八九十一二三四五六七八九十…'],
])('"%s" is shown as "%s"', (name, shown) => expect(truncateName(name)).toBe(shown))
