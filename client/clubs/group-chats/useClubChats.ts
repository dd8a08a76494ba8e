import { computed, type Ref, ref } from 'vue'
import {
  filterVisibleGroupChats,
  type GroupChat,
  getUserGroupChats,
  isActiveGroupChat,
  normalizeGroupChat,
  stripGroupPrefix,
} from '@/client/core/api/groupChat'
import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'
import { attempt } from '@/client/core/http/attempt'
import { onFailedChange } from '@/client/core/http/failedChange'
import { showToast } from '@/client/core/http/toast'
import { openMessageWindowFor } from '@/client/core/im/messageWindow'
import { applyToClubGroupChat, getClubGroupChats } from '../clubApi'
import { useClubPageList } from '../shared/useClubPageList'

const quiet = { silent: true, skipErrorToast: true }

const none = { joinable: [] as GroupChat[], joined: [] as GroupChat[] }

/** The group chats of a club: those that the user may ask to join, and those that have them. */
export function useClubChats(clubId: Ref<number>) {
  const { listed, loading, failed, load } = useClubPageList(clubId, none, read)
  onFailedChange(['/club/groupChats'], load)

  async function read(): Promise<typeof none> {
    const query = { club_id: clubId.value, page: 1, size: 50 }
    const [open, own] = await Promise.all([
      getClubGroupChats(query, quiet),
      getUserGroupChats(query, quiet),
    ])
    return {
      joinable: filterVisibleGroupChats(open.list),
      joined: own.list.map((chat) => normalizeGroupChat(chat)),
    }
  }

  /** One that can't be asked for any more has been asked for, or has let the user in. */
  const hasAskedFor = async ({ id }: GroupChat): Promise<boolean> =>
    !(await read()).joinable.some((chat) => chat.id === id && isActiveGroupChat(chat))

  return {
    joinable: computed(() => listed.value.joinable),
    joined: computed(() => listed.value.joined),
    loading,
    failed,
    load,
    hasAskedFor,
  }
}

/** Asking to join one, with a few words to those who decide. */
export function useChatApplication({ load, hasAskedFor }: ReturnType<typeof useClubChats>) {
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
    const body = { group_chat_id: wanted.id, apply_msg: message.value.trim() || undefined }
    const application = applyToClubGroupChat(body, { skipErrorToast: true }).catch(
      afterLostAnswer(async () => (await hasAskedFor(wanted)) || undefined),
    )
    if (await attempt(application, { done: '申请已提交', failed: '申请失败' })) {
      if (chat.value === wanted) open.value = false
      await load()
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
