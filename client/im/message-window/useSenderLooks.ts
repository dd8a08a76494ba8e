import { defineStore } from 'pinia'
import { computed, shallowReactive } from 'vue'
import { getUserInfoById } from '@/client/core/api/user'
import type { UserInfo } from '@/client/core/api/userRecords'
import { onceOnline } from '@/client/core/http/onceOnline'
import { getImUserId } from '@/client/core/im/client'
import { isSameImUser, memberNumericUid } from '@/client/core/im/ids'
import { wearOwnFrame } from '@/client/voice/members/ownMember'
import { resolveAvatarFrame } from '@/client/wallet/appearance/resolve'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'
import { changeMessages } from '../chat/feedItems'
import type { FeedItem, RoomMemberView } from '../model/chatTypes'

type MessageItem = Extract<FeedItem, { type: 'message' }>

/**
 * Live messages say little of how their sender looks, and old ones how he looked then: everybody who
 * writes is looked up once.
 */
export const useSenderLooks = defineStore('senderLooks', () => {
  const wardrobe = useAppearanceStore()
  /** By uid; nothing for those who weren't found. */
  const users = shallowReactive(new Map<number, UserInfo | undefined>())
  const asked = new Set<number>()
  const inTurn = createSerialQueue()

  async function read(uid: number): Promise<void> {
    const user = await getUserInfoById({ id: uid }, { silent: true }).catch((failure) => {
      onceOnline(failure, () => inTurn(() => read(uid)))
      return undefined
    })
    users.set(uid, user)
  }

  function lookUp(member: Pick<RoomMemberView, 'id' | 'uid'>): void {
    const uid = memberNumericUid(member)
    if (!uid || asked.has(uid)) return
    asked.add(uid)
    void inTurn(() => read(uid))
  }

  function dressed(member: RoomMemberView): RoomMemberView {
    const uid = memberNumericUid(member) ?? 0
    const user = users.get(uid)
    if (!user) return { ...member, chatBubblePending: asked.has(uid) && !users.has(uid) }
    const frame = resolveAvatarFrame(
      {
        avatarFrameStatic: user.avatar_frame_static,
        avatarFrameAnimated: user.avatar_frame_animated,
        avatarFrameId: user.avatar_frame_id,
      },
      wardrobe.publishedItemMap,
    )
    const looks = {
      isDev: user.is_dev,
      memberLevel: user.level,
      avatarFrameStatic: frame.staticUrl,
      avatarFrameAnimated: frame.animatedUrl,
      chatBubbleId: user.chat_bubble_id,
    }
    const seen = { ...member, ...withoutAbsent(looks) }
    const worn = isSameImUser(member.id, getImUserId()) && wardrobe.appearance?.equipped
    return worn ? wearOwnFrame({ ...seen, chatBubbleId: worn.chatBubbleId }) : seen
  }

  /** Kept until somebody's looks change, so that a new message doesn't draw all others again. */
  const dressedItems = computed(() => {
    void [[...users.values()], wardrobe.publishedItemMap, wardrobe.appearance]
    return new WeakMap<FeedItem, MessageItem>()
  })
  function withLook(item: MessageItem): MessageItem {
    const known = dressedItems.value.get(item)
    if (known) return known
    const { message } = item
    const shown = { ...item, message: { ...message, member: dressed(message.member) } }
    dressedItems.value.set(item, shown)
    return shown
  }

  return {
    lookUpSenders(items: readonly FeedItem[]): void {
      for (const item of items) if (item.type === 'message') lookUp(item.message.member)
    },
    withLooks: (items: readonly FeedItem[]) => changeMessages(items, withLook),
  }
})
