import { type Calls, Refusal } from '../api/call'
import type { World } from '../world'
import type { GroupChat } from './records'
import { approveApplication, groupChatOf, isMember } from './rules'

export const groupChatCalls: Calls = {
  'GET /club/groupChats': ({ world, input, user, account }) =>
    input.page(
      chatsOf(world, input.number('club_id'))
        .filter((chat) => !isMember(world, chat, user.uid))
        .map((chat) => {
          const waits = account.chat_applications.has(chat.id)
          return { ...shown(world, chat), status: waits ? 1 : chat.status }
        }),
    ),

  'GET /club/userGroupChats': ({ world, input, user }) =>
    input.page(
      chatsOf(world, input.number('club_id'))
        .filter((chat) => isMember(world, chat, user.uid))
        .map((chat) => shown(world, chat)),
    ),

  'POST /club/groupChats': ({ world, input, user, account }) => {
    const chat = groupChatOf(world, input.number('group_chat_id'))
    if (isMember(world, chat, user.uid)) throw new Refusal('你已经在群里了')
    if (account.chat_applications.has(chat.id)) throw new Refusal('申请正在审核')
    account.chat_applications.add(chat.id)
    if (world.chatApprovalMs) {
      setTimeout(approveApplication, world.chatApprovalMs, world, user.uid, chat.id).unref()
    }
  },
}

const chatsOf = ({ groupChats }: World, clubId: number) =>
  groupChats.filter(({ club_id }) => !clubId || club_id === clubId)

const shown = ({ groups }: World, chat: GroupChat) => ({
  ...chat,
  // Some ids carry the mark of the conversation's kind.
  im_group_id: chat.id % 2 ? chat.im_group_id : `GROUP${chat.im_group_id}`,
  curr_member: groups.get(chat.im_group_id)?.members.size ?? 0,
})
