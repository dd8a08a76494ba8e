import { shallowRef, watch } from 'vue'
import { showToast } from '@/client/core/http/toast'
import { resolveAvatarUrl } from '@/client/core/identity/pictures'
import { getImGroupMemberList } from '@/client/core/im/client'
import { parseImNumericUid } from '@/client/core/im/ids'
import type { ImGroupMember, ImGroupMemberPage } from '@/client/core/im/vocabulary'
import type { RoomMemberView } from '../model/chatTypes'
import type { ConversationRef } from './conversationHistory'

const count = 100
const mostPages = 50

const toMember = ({ userID, nameCard, nick, role, avatar }: ImGroupMember): RoomMemberView => ({
  id: userID,
  uid: parseImNumericUid(userID) ?? undefined,
  imUserId: userID,
  name: nameCard || nick || userID,
  role: role ?? '',
  avatar: resolveAvatarUrl(avatar),
  presence: 'online',
})

/** Who can be mentioned in a group; read anew whenever it's opened. */
export function useGroupMembers(
  { conversationId, conversationType }: ConversationRef,
  isOpen: () => boolean,
) {
  const members = shallowRef<RoomMemberView[]>([])

  async function loadMentionMembers(isWanted: () => boolean): Promise<void> {
    const known: RoomMemberView[] = []
    let offset: ImGroupMemberPage['offset']
    for (let page = 0; page < mostPages; page++) {
      const answer = await getImGroupMemberList({ groupID: conversationId, count, offset })
      if (!isWanted()) return
      known.push(...answer.memberList.map(toMember))
      members.value = [...known]
      if (!answer.offset || answer.offset === offset) return
      offset = answer.offset
    }
  }

  watch(
    () => isOpen() && conversationType === 'GROUP',
    (isNeeded, _, onCleanup) => {
      if (!isNeeded) return
      let isWanted = true
      onCleanup(() => {
        isWanted = false
      })
      loadMentionMembers(() => isWanted).catch(() => {
        if (!isWanted) return
        members.value = []
        showToast('群成员加载失败，暂时无法使用 @', 'error')
      })
    },
    { immediate: true },
  )

  return members
}
