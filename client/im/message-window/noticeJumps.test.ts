import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import { openMessageWindowFor } from '@/client/core/im/messageWindow'
import { appRouter } from '@/client/core/router/appRouter'
import { noticeJump, openNoticeTarget } from './noticeJumps'

vi.mock('@/client/core/http/toast')
vi.mock('@/client/core/im/messageWindow')
vi.mock(import('@/client/core/api/groupChat'), async (original) => ({
  ...(await original()),
  getUserGroupChats: async () => ({
    total: 1,
    list: [{ id: 5, im_group_id: 'GROUPnight', name: '深夜车队', curr_member: 8 }],
  }),
}))

let bridge: FakeAppBridge
beforeAll(() => appRouter.addRoute({ path: '/rank', component: {} }))
beforeEach(() => {
  vi.clearAllMocks()
  bridge = installFakeAppBridge({ role: 'message', app: { openExternal: async () => true } })
})

/** What has come of it, in the words of whoever was called. */
const done = () => ({
  page: bridge.window.navigateMain.mock.lastCall?.[0],
  web: bridge.window.openWeb.mock.lastCall?.[0],
  browser: bridge.app.openExternal.mock.lastCall?.[0],
  chat: vi.mocked(openMessageWindowFor).mock.lastCall?.[0],
  toast: vi.mocked(showToast).mock.lastCall?.[0],
})

const web = 'https://a.example/cup'
const json = (record: object) => JSON.stringify(record).replace('}', ',}')

test.each<[type: string, id: string, label: string | undefined, result: object]>([
  ['none', '1', undefined, {}],
  ['order', ' LM1 ', '查看订单', { page: '#/orders?tab=my-order&orderNo=LM1' }],
  ['talent_order', 'LM1', '查看订单', { page: '#/orders?tab=my-complete&orderNo=LM1' }],
  ['voice_room', '12:LM1', '进入房间', { page: '#/order-rooms/12?order_no=LM1' }],
  ['voice_room', 'LM1', '进入房间', { page: '#/orders?orderNo=LM1' }],
  [
    'voice_room',
    json({ roomId: '12', order_id: 77 }),
    '进入房间',
    { page: '#/order-rooms/12?order_no=77' },
  ],
  ['voice_room', '12: ', '进入房间', { toast: '通知缺少订单号，无法进入房间' }],
  ['club', '3', '进入俱乐部', { page: '#/clubs/3' }],
  ['url', web, '查看详情', { browser: web }],
  ['lottery', json({ link: web }), '前往查看', { web }],
  ['lottery', web, '前往查看', { toast: '该中奖通知暂未配置活动页面地址' }],
  [
    'lottery',
    json({ url: 'file:///etc/passwd' }),
    '前往查看',
    { toast: '无法打开活动页面：链接无效' },
  ],
  ['group_chat', 'GROUPcup', '打开群聊', { chat: { im_group_id: 'cup' } }],
  [
    'group_chat',
    json({ group_chat_id: 5 }),
    '打开群聊',
    { chat: { im_group_id: 'night', name: '深夜车队', memberCount: 8 } },
  ],
  ['group_chat', '5', '打开群聊', { chat: { im_group_id: 'night' } }],
  ['group_chat', '6', '打开群聊', { toast: '暂时无法打开该群聊，请稍后重试' }],
  ['group_chat', '{"name": "车队"', '打开群聊', { toast: '暂时无法打开该群聊，请稍后重试' }],
  ['gift', '1', '查看详情', { toast: '该通知暂不支持从此处跳转' }],
  ['order', ' ', '查看订单', { toast: '该通知暂不支持从此处跳转' }],
  ['operate native', json({ url: 'APP://rank' }), '查看详情', { page: '#/rank' }],
  ['operate native', json({ url: 'nowhere' }), '查看详情', { toast: '该页面暂不可用' }],
  ['operate out', json({ url: web }), '查看详情', { browser: web }],
  ['operate h5', json({ url: web }), '查看详情', { web }],
  ['operate h5', web, '查看详情', { toast: '该通知暂未配置跳转地址' }],
  ['operate order', 'LM1', undefined, {}],
])('a notice to %s %s offers "%s" and ends in %o', async (target, jump_id, label, result) => {
  const [jump_type, type] = target.split(' ').reverse()
  const notice = { id: 1, type, jump_type, jump_id }
  expect(noticeJump(notice)?.label).toBe(label)
  await openNoticeTarget(notice)
  const nothing = { page: undefined, web: undefined, browser: undefined, chat: undefined }
  expect(done()).toMatchObject({ ...nothing, toast: undefined, ...result })
})
