import { Refusal } from '../api/call'
import type { World } from '../world'

export function groupChatOf({ groupChats }: World, chatId: number) {
  const chat = groupChats.find(({ id }) => id === chatId)
  if (!chat) throw new Refusal('群聊不存在')
  return chat
}

export const isMember = (
  { groups }: World,
  { im_group_id }: { im_group_id: string },
  uid: number,
) => groups.get(im_group_id)?.members.has(uid) ?? false

/** Somebody of the club lets the user in. */
export function approveApplication(world: World, uid: number, chatId: number) {
  if (!world.accounts.get(uid)?.chat_applications.delete(chatId)) return
  world.groups.get(groupChatOf(world, chatId).im_group_id)?.members.add(uid)
}
