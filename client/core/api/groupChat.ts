import { type RequestOptions, request } from '../http/request'
import { stripGroupPrefix } from '../im/ids'
import { type Paging, toList } from './lists'
import { numbersOf, presentNumbersOf, presentTextsOf, type RawRecord, textsOf } from './readers'

export { stripGroupPrefix } from '../im/ids'

/** A club's group chat. `status` 0 or absent: active, 1: still listed. */
export type GroupChat = ReturnType<typeof toGroupChat>
export const toGroupChat = (record: RawRecord) => ({
  ...numbersOf(record, 'id'),
  ...textsOf(record, 'im_group_id', 'name'),
  ...presentNumbersOf(record, 'status', 'curr_member', 'max_member'),
  ...presentTextsOf(record, 'avatar', 'intro'),
})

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
  request.get('/club/userGroupChats', { ...options, params: query }).then(toList(toGroupChat))
