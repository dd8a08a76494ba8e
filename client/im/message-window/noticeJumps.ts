import type { RouteLocationRaw } from 'vue-router'
import { getUserGroupChats, normalizeGroupChat } from '@/client/core/api/groupChat'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { showToast } from '@/client/core/http/toast'
import { openMessageWindowFor } from '@/client/core/im/messageWindow'
import { appRouter } from '@/client/core/router/appRouter'
import { navigateToPath } from '@/client/core/router/navigate'
import { orderCenterLocationFor } from '@/client/core/router/orderCenter'
import { openSiteLink } from '@/client/core/site/links'
import { errorText } from '@/shared/utils/errorText'
import { isWebAddress } from '../chat/payloads'
import {
  type GroupChatJump,
  readGroupChatJump,
  readJumpUrl,
  readVoiceRoomJump,
} from './jumpPayloads'
import type { NotificationItem } from './notificationApi'

interface Jump {
  /** What its button says. */
  label: string
  open: (id: string, notice: NotificationItem) => unknown
}

const order: Jump = { label: '查看订单', open: showOrder }
const unknown: Jump = { label: '查看详情', open: tellUnsupported }

const jumps = new Map<string | undefined, Jump>([
  ['order', order],
  ['talent_order', order],
  ['exam_order', order],
  ['voice_room', { label: '进入房间', open: enterOrderRoom }],
  ['group_chat', { label: '打开群聊', open: openGroupChat }],
  ['club', { label: '进入俱乐部', open: (id) => navigateToPath(`/clubs/${id}`) }],
  ['url', { label: '查看详情', open: (id) => openSiteLink(id, '通知链接') }],
  ['lottery', urlJump('前往查看', openWebPage, '该中奖通知暂未配置活动页面地址')],
])

const noAddress = '该通知暂未配置跳转地址'
const operateJumps = new Map<string | undefined, Jump>([
  ['native', urlJump('查看详情', openNativePage, noAddress)],
  ['out', urlJump('查看详情', (url) => openSiteLink(url, '运营活动'), noAddress)],
  ['h5', urlJump('查看详情', openWebPage, noAddress)],
])

/** Nothing for a notice that is only read. */
export function noticeJump({ type, jump_type, jump_id }: NotificationItem): Jump | undefined {
  const target = jump_type?.trim()
  if (type === 'operate') return operateJumps.get(target)
  if (target === 'none' || !(target || jump_id)) return
  return jumps.get(target) ?? unknown
}

export async function openNoticeTarget(notice: NotificationItem): Promise<void> {
  const id = notice.jump_id?.trim()
  if (id) await noticeJump(notice)?.open(id, notice)
  else tellUnsupported()
}

function tellUnsupported(): void {
  showToast('该通知暂不支持从此处跳转', 'info')
}

const showPage = (page: RouteLocationRaw) => navigateToPath(appRouter.resolve(page).fullPath)

function showOrder(orderNo: string, { jump_type, role }: NotificationItem) {
  return showPage(orderCenterLocationFor(jump_type?.trim(), orderNo, role))
}

function enterOrderRoom(id: string) {
  const { roomId, orderNo } = readVoiceRoomJump(id)
  if (!orderNo) return showToast('通知缺少订单号，无法进入房间', 'error')
  if (!roomId) return showPage({ path: '/orders', query: { orderNo } })
  return showPage({ path: `/order-rooms/${roomId}`, query: { order_no: orderNo } })
}

async function openGroupChat(id: string): Promise<void> {
  const jump = readGroupChatJump(id)
  const chat = jump.imGroupId ? undefined : await findGroupChat(jump).catch(() => undefined)
  const im_group_id = jump.imGroupId || chat?.im_group_id
  if (!im_group_id) return showToast('暂时无法打开该群聊，请稍后重试', 'error')
  openMessageWindowFor({
    kind: 'group',
    im_group_id,
    name: jump.name || chat?.name,
    avatar: chat?.avatar,
    memberCount: chat?.curr_member,
  })
}

async function findGroupChat({ groupChatId, clubId }: GroupChatJump) {
  if (!groupChatId) return
  const query = { page: 1, size: 100, club_id: clubId }
  const { list } = await getUserGroupChats(query, { silent: true })
  return list.map(normalizeGroupChat).find((chat) => chat.id === groupChatId)
}

function urlJump(label: string, open: (url: string) => unknown, missing: string): Jump {
  return {
    label,
    open(id) {
      const url = readJumpUrl(id)
      return url ? open(url) : showToast(missing, 'info')
    },
  }
}

function openNativePage(url: string) {
  const path = `/${url.replace(/^app:\/\//i, '').replace(/^\//, '')}`
  if (appRouter.resolve(path).matched.length) return navigateToPath(path)
  return showToast('该页面暂不可用', 'info')
}

async function openWebPage(url: string): Promise<void> {
  try {
    // The window would open a local file too.
    if (!isWebAddress(url)) throw new Error('链接无效')
    await getAppBridge()?.window.openWeb(url)
  } catch (failure) {
    showToast(`无法打开活动页面：${errorText(failure)}`, 'error')
  }
}
