import { type Ref, ref, watch } from 'vue'
import {
  filterVisibleGroupChats,
  type GroupChat,
  getUserGroupChats,
  normalizeGroupChat,
  stripGroupPrefix,
} from '@/client/core/api/groupChat'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { showToast } from '@/client/core/http/toast'
import { openMessageWindowFor } from '@/client/core/im/messageWindow'
import { applyToClubGroupChat, getClubGroupChats } from '../clubApi'

const quiet = { silent: true, skipErrorToast: true }

/** The group chats of a club: those that the user may ask to join, and those that have them. */
export function useClubChats(clubId: Ref<number>) {
  const joinable = ref<GroupChat[]>([])
  const joined = ref<GroupChat[]>([])
  const loading = ref(false)
  const latest = latestOnly()

  async function load(): Promise<void> {
    if (!clubId.value) return
    const query = { club_id: clubId.value, page: 1, size: 50 }
    loading.value = true
    const both = Promise.all([getClubGroupChats(query, quiet), getUserGroupChats(query, quiet)])
    const answer = await latest(both.catch(() => [{ list: [] }, { list: [] }]))
    if (!answer) return
    joinable.value = filterVisibleGroupChats(answer[0].list)
    joined.value = answer[1].list.map((chat) => normalizeGroupChat(chat))
    loading.value = false
  }

  onFailedChange(load)
  watch(
    clubId,
    () => {
      joinable.value = []
      joined.value = []
      void load()
    },
    { immediate: true },
  )

  return { joinable, joined, loading, load }
}

/** Asking to join one, with a few words to those who decide. */
export function useChatApplication(onSent: () => Promise<void>) {
  const open = ref(false)
  const chat = ref<GroupChat>()
  const message = ref('')
  const submitting = ref(false)

  function applyTo(chosen: GroupChat): void {
    chat.value = chosen
    message.value = ''
    open.value = true
  }

  async function submit(): Promise<void> {
    if (!chat.value || submitting.value) return
    const wanted = chat.value
    submitting.value = true
    try {
      const apply_msg = message.value.trim() || undefined
      await applyToClubGroupChat({ group_chat_id: wanted.id, apply_msg })
      showToast('申请已提交', 'success')
      if (chat.value === wanted) open.value = false
      await onSent()
    } catch {
      // The HTTP client has told the user.
    }
    submitting.value = false
  }

  return { open, chat, message, submitting, applyTo, submit }
}

export function openGroupChat({ im_group_id, name, avatar, curr_member }: GroupChat): void {
  const groupId = stripGroupPrefix(im_group_id)
  if (!groupId) {
    showToast('群聊信息不完整', 'error')
    return
  }
  openMessageWindowFor({
    kind: 'group',
    im_group_id: groupId,
    name,
    avatar: avatar?.trim() || undefined,
    memberCount: curr_member,
  })
}
