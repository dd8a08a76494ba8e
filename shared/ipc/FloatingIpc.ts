import { event, request } from './channel'
import {
  type FloatingHostState,
  type FloatingMembersPush,
  type FloatingSession,
  floatingChannelRequest,
  floatingMembersPush,
} from './floatingPayload'

export type FloatingSessionAnswer =
  | { success: true; data: Omit<FloatingSession, 'display' | 'returnTarget'> }
  | { success: false; error: string }

const refused = { answer: { success: false } }

export const floatingIpc = {
  getSession: request<FloatingSessionAnswer>()('floating:get-session', {
    from: ['floating'],
    denied: { answer: { success: false, error: '当前窗口不能读取浮窗会话' } },
  }),
  getHostState: request<FloatingHostState>()('floating:get-host-state', {
    from: ['main'],
    denied: { answer: { open: false } },
  }),
  pushMembers: request<{ success: boolean }>()('floating:push-members', {
    from: ['main'],
    denied: refused,
    payload: floatingMembersPush,
    refusal: refused,
  }),
  closeAndLeaveRoom: request<{ success: boolean }>()('floating:close-and-leave-room', {
    from: ['floating'],
    denied: refused,
  }),
  navigateToChannel: request<{ success: boolean }>()('floating:navigate-to-channel', {
    from: ['floating'],
    denied: refused,
    payload: floatingChannelRequest,
    refusal: refused,
  }),
  membersUpdated: event<FloatingMembersPush>('floating:members-updated'),
  leaveRoomRequest: event('floating:leave-room-request'),
  navigateToChannelRequest: event<{ clubId: number }>('floating:navigate-to-channel-request'),
  hostStateChanged: event<FloatingHostState>('floating:host-state-changed'),
}
