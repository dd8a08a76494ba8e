import { computed, type Ref, watch } from 'vue'
import { getImUserId } from '@/client/core/im/client'
import { isSameImUser } from '@/client/core/im/ids'
import { identityKeysOf, matchesIdentity } from '@/client/core/im/roomIdentity'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import type { ScreenShareSession, ShareCard } from '@/client/screen-share/api/records'
import { packageDisplayName } from '@/client/screen-share/screenShareCapability'
import type { useChannelScreenShare } from '@/client/screen-share/useChannelScreenShare'
import { isolated } from '@/shared/utils/isolated'

export type ChannelScreenShare = ReturnType<typeof useChannelScreenShare>
export type ShareViews = ReturnType<typeof useShareViews>

/** A share inside its card plays in this element. */
export const shareHostElementId = 'room-screen-share-main-host'

/** The room's shares as the page shows them, and what the user does with them there. */
export function useShareViews(
  share: ChannelScreenShare,
  members: Readonly<Ref<readonly RoomMemberView[]>>,
) {
  const { activeSessions, localSessionId, packageInfo, sharingBySelf, viewing } = share

  function ownerOf({ uid, im_user_id }: ScreenShareSession) {
    const keys = identityKeysOf({ uid, im_user_id })
    const member = members.value.find((one) => matchesIdentity(one, keys))
    return { name: member?.name ?? `用户 ${uid || im_user_id}`, avatar: member?.avatar ?? '' }
  }

  const visibleShareCards = computed(() =>
    activeSessions.value.map((session): ShareCard => {
      const { name, avatar } = ownerOf(session)
      return {
        sessionId: session.session_id,
        ownerIm: session.im_user_id ?? '',
        ownerName: name,
        ownerAvatar: avatar,
        // The panel's number, which is newer than the list's.
        viewersCount:
          (session === viewed.value && share.viewersRoster.value?.total) || session.viewers_count,
        thumbnailUrl: session.thumbnail_url,
        isSelf: isSameImUser(session.im_user_id, getImUserId()),
        isStreaming: session.is_streaming,
        viewersPreview: session.viewers_preview,
      }
    }),
  )

  const viewed = computed(() =>
    activeSessions.value.find(({ im_user_id }) =>
      isSameImUser(im_user_id, share.currentViewUserId.value),
    ),
  )
  const currentViewSessionId = computed(() => viewed.value?.session_id ?? '')
  /** The user watches their own share. */
  const showsOwn = computed(() => sharingBySelf.value && !viewed.value)
  const screenShareViewOwnerName = computed(() => {
    if (showsOwn.value) return '我的屏幕'
    return viewed.value ? `${isolated(ownerOf(viewed.value).name)} 的屏幕` : ''
  })
  const previewSessionId = computed(
    () => currentViewSessionId.value || (sharingBySelf.value && localSessionId.value) || '',
  )
  const packageType = computed(
    () =>
      viewed.value?.package_type ||
      (sharingBySelf.value ? packageInfo.value?.package_type : undefined),
  )

  watch(
    viewing,
    (isViewing) => {
      if (isViewing && !packageInfo.value) void share.refreshPackageInfo()
    },
    { immediate: true },
  )

  function manageShare(): void {
    void share.refreshPackageInfo()
    share.screenShare.settingsOpen.value = true
  }

  return {
    visibleShareCards,
    currentViewSessionId,
    showsOwn,
    screenShareViewOwnerName,
    screenShareViewOwnerAvatar: computed(() => (viewed.value ? ownerOf(viewed.value).avatar : '')),
    previewSessionId,
    cardHosted: computed(() => viewing.value && share.viewMode.value === 'card'),
    packageType,
    packageName: computed(() =>
      packageType.value ? packageDisplayName(packageType.value, packageInfo.value) : '',
    ),
    /** Seconds; only free shares end by time. */
    expireCountdown: computed(() => {
      const warning = share.expireWarning.value
      const isShown = warning?.sessionId === previewSessionId.value && packageType.value === 1
      return isShown ? warning.remainSeconds : null
    }),
    /** The share has a small window of its own. */
    popupActive: computed(() => {
      const popup = share.popupSessionId.value
      return popup !== '' && popup === share.viewSession.value?.session_id
    }),

    manageShare,
    /** The sidebar's share button, and a card's settings: only a running share has any. */
    enterShare: () => (sharingBySelf.value ? manageShare() : void share.entryClick()),
    closeView: (sessionId?: string) => {
      const isOwn = sessionId === undefined ? showsOwn.value : sessionId === localSessionId.value
      return isOwn ? share.closeRoom() : share.stopViewing()
    },
    /** So that the share stays in sight when the page goes. */
    moveToPopup: () => share.enterPopup(screenShareViewOwnerName.value),
  }
}
