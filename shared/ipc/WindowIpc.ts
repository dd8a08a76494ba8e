/*
 * Declares how pages steer the client's windows and what the desktop process pushes back about
 * navigation, chats and window state. A caller is checked against `from` before its payload is
 * looked at. A refusal given as text rejects the page's call, while one given as `answer` resolves
 * it with a value the page can read like a normal result. The schemas above `windowIpc` differ in
 * how much they let through unchecked.
 */
import { type ZodType, z } from 'zod'
import type { CommandResult } from './AppIpc'
import { event, request } from './channel'
import { floatingOpenPayload } from './floatingPayload'

/**
 * `kind` decides which id is there: `im_group_id` for a group, `im_user_id` for the other two. A
 * name is certain only for "system".
 */
export type MessageChatTarget =
  | { kind: 'user'; im_user_id: string; name?: string; avatar?: string; uid?: number }
  | { kind: 'group'; im_group_id: string; name?: string; avatar?: string; memberCount?: number }
  | { kind: 'system'; im_user_id: string; name: string }

/** A chat as callers know it, before the desktop process makes a `MessageChatTarget` of it. */
const looseChatTarget = z.looseObject({
  kind: z.enum(['user', 'group', 'system']).optional(),
})

/**
 * Only `kind` is checked, and it may be absent: `{}` fits, and further fields stay on the object
 * with unknown types. A `kind` outside the three fails, which `openMessageWindow` turns into no
 * chat at all.
 */
export type LooseChatTarget = z.infer<typeof looseChatTarget>

export interface WindowStateSnapshot {
  visible: boolean
  minimized: boolean
  active: boolean
}

/**
 * Measures the trimmed text but passes on the original, since a refinement changes nothing: ' a '
 * counts as length 1 and still arrives with its blanks. Blank text is refused.
 */
const lengthWhenTrimmed = (most: number) =>
  z.string().refine((text) => text.trim().length >= 1 && text.trim().length <= most)

/**
 * The optional fields are a promise to the compiler only. The schema below is cast to this type,
 * so a `title` that is a number would get through to the handler.
 */
export interface ScreenSharePopupPayload {
  subRoomId: string
  userId: string
  title?: string
  withCamera?: boolean
  local?: boolean
}

// Only what names the share is checked; the rest travels as it came.
const screenSharePopupPayload = z.looseObject({
  subRoomId: lengthWhenTrimmed(160),
  userId: lengthWhenTrimmed(128),
}) as ZodType<ScreenSharePopupPayload, ScreenSharePopupPayload>

/**
 * `payload` can be null, as in the answer a window other than "main" gets: closed, with no
 * payload.
 */
export interface ScreenSharePopupState {
  open: boolean
  payload: ScreenSharePopupPayload | null
}

/**
 * Wraps the error as an `answer`, so the page's call resolves with `success: false` and the text
 * instead of being rejected. Callers of such channels must look at `success`, as no exception
 * tells them.
 */
const failed = (error: string) => ({ answer: { success: false, error } })

/**
 * Texts with `.trim()` are trimmed before their length is checked, and the handler gets the
 * trimmed form: a notification title of 64 characters with blanks around it fits, one of blanks
 * alone does not. `minimizeToTray` and `flashMain` answer a refused call with undefined, so the
 * page can't tell it from a success.
 */
export const windowIpc = {
  show: request()('window:show'),
  showMain: request()('window:show-main'),
  navigateMain: request()('window:navigate-main', {
    from: ['auth', 'imHost', 'message', 'floating', 'screenSharePopup'],
    denied: '仅子窗口可请求主窗跳转',
    payload: z.object({ hash: z.string().trim().min(1) }),
    refusal: 'hash 无效',
  }),
  minimize: request()('window:minimize'),
  minimizeToTray: request()('window:minimize-to-tray', {
    from: ['main'],
    denied: { answer: undefined },
  }),
  flashMain: request()('window:flash-main', {
    payload: z.object({ active: z.boolean() }),
    refusal: { answer: undefined },
  }),
  maximize: request()('window:maximize'),
  unmaximize: request()('window:unmaximize'),
  close: request()('window:close'),
  openFloating: request<CommandResult>()('window:open-floating', {
    from: ['main'],
    denied: failed('当前窗口不能打开浮窗'),
    payload: floatingOpenPayload,
    refusal: failed('浮窗参数无效'),
  }),
  closeFloating: request<{ success: true }>()('window:close-floating'),
  openScreenSharePopup: request<CommandResult>()('window:open-screen-share-popup', {
    from: ['main'],
    denied: failed('当前窗口不能打开屏享小窗'),
    payload: screenSharePopupPayload,
    refusal: failed('屏享小窗参数无效'),
  }),
  getScreenSharePopupState: request<ScreenSharePopupState>()(
    'window:get-screen-share-popup-state',
    { from: ['main'], denied: { answer: { open: false, payload: null } } },
  ),
  closeScreenSharePopup: request<CommandResult>()('window:close-screen-share-popup', {
    from: ['main', 'screenSharePopup'],
    denied: failed('当前窗口不能关闭屏享小窗'),
  }),
  openMessageWindow: request()('window:open-message', {
    from: ['main', 'message'],
    denied: '当前窗口不能打开消息窗',
    // A chat that can't be read opens the window without one.
    payload: z.object({ chat: looseChatTarget }).optional().catch(undefined),
  }),
  openWeb: request()('window:open-web', {
    from: ['main', 'message'],
    denied: '仅主窗口或消息窗口可打开活动页窗口',
    payload: z.object({ url: z.string().trim().min(1) }),
    refusal: 'url 无效',
  }),
  showNotification: request<CommandResult>()('window:show-notification', {
    from: ['main'],
    denied: failed('仅主窗口可发送系统通知'),
    payload: z.object({
      title: z.string().trim().min(1).max(64),
      body: z.string().trim().min(1).max(240),
    }),
    refusal: failed('通知 payload 无效'),
  }),
  consumePendingMessageChat: request<MessageChatTarget | null>()(
    'window:consume-pending-message-chat',
    { from: ['message'], denied: { answer: null } },
  ),
  openDevTools: request()('window:open-dev-tools', {
    from: ['main'],
    denied: '仅主窗口可打开开发者工具',
  }),
  isMaximized: request<boolean>()('window:is-maximized', { denied: { answer: false } }),
  getState: request<WindowStateSnapshot>()('window:get-state', {
    denied: { answer: { visible: false, minimized: false, active: false } },
  }),

  mainNavigate: event<{ hash: string }>('window:main-navigate'),
  screenSharePopupClosed: event('window:screen-share-popup-closed'),
  webWindowClosed: event('window:web-window-closed'),
  openChat: event<MessageChatTarget>('window:open-chat'),
  /** To a page that still sends: it closes its window itself, once all has arrived. */
  closeAsked: event('window:close-asked'),
  maximizedChanged: event<boolean>('window:maximized-changed'),
  stateChanged: event<WindowStateSnapshot>('window:state-changed'),
}
