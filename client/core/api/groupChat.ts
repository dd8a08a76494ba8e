import { type RequestOptions, request } from '../http/request'
import { stripGroupPrefix } from '../im/ids'
import { normalizeListResult, type Paging } from './lists'

export { stripGroupPrefix } from '../im/ids'

/** A club's group chat as the server sends it; further fields come with it. */
export interface GroupChat {
  id: number
  im_group_id: string
  name: string
  /** 0 or absent active, 1 still listed. */
  status?: number | string
  avatar?: string
  intro?: string
  curr_member?: number
  max_member?: number
  [field: string]: unknown
}

type WithStatus = Pick<GroupChat, 'status'>

const statusOf = ({ status }: WithStatus) => Number(status ?? 0)

export function normalizeGroupChat<Chat extends Pick<GroupChat, 'im_group_id'>>(chat: Chat): Chat {
  const im_group_id = stripGroupPrefix(chat.im_group_id)
  return im_group_id ? { ...chat, im_group_id } : chat
}

export const isActiveGroupChat = (chat: WithStatus): boolean => statusOf(chat) === 0

export const filterVisibleGroupChats = <Chat extends WithStatus>(chats: readonly Chat[]): Chat[] =>
  chats.filter((chat) => [0, 1].includes(statusOf(chat)))

/** The group chats that the user is a member of. */
export const getUserGroupChats = (query: { club_id?: number } & Paging, options?: RequestOptions) =>
  request
    .get('/club/userGroupChats', { ...options, params: query })
    .then(normalizeListResult<GroupChat>)
