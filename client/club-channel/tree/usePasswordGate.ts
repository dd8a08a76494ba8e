import { ref, shallowRef } from 'vue'
import { verifyVoiceRoomPassword } from '@/client/core/api/voice'
import { getRequestErrorMessage } from '@/client/core/http/request'
import type { ChannelEntry } from '@/client/voice/members/channels'

/** Asks for the password of a locked room, once for as long as the page is open. */
export function usePasswordGate({
  onVerified,
}: {
  onVerified: (channel: ChannelEntry) => Promise<void>
}) {
  const passwordDialogOpen = ref(false)
  const passwordInput = ref('')
  const passwordError = ref('')
  const passwordSubmitting = ref(false)
  const pendingPrivateChannel = shallowRef<ChannelEntry>()
  const verifiedRoomIds = new Set<number>()

  function openPasswordGate(channel: ChannelEntry): void {
    verifiedRoomIds.delete(channel.roomId)
    pendingPrivateChannel.value = channel
    passwordInput.value = ''
    passwordError.value = ''
    passwordDialogOpen.value = true
  }

  async function submitPrivatePassword(): Promise<void> {
    const channel = pendingPrivateChannel.value
    if (!channel?.roomId || passwordSubmitting.value) return
    const password = passwordInput.value.trim()
    passwordError.value = password ? '' : '请输入房间密码'
    if (!password) return
    passwordSubmitting.value = true
    try {
      await verifyVoiceRoomPassword({ room_id: channel.roomId, password }, { silent: true })
    } catch (failure) {
      passwordError.value = getRequestErrorMessage(failure, '密码校验失败')
      return
    } finally {
      passwordSubmitting.value = false
    }
    verifiedRoomIds.add(channel.roomId)
    // Who closed the dialog meanwhile, or asks for another room, no longer wants to go there.
    if (!passwordDialogOpen.value || pendingPrivateChannel.value !== channel) return
    passwordDialogOpen.value = false
    pendingPrivateChannel.value = undefined
    await onVerified(channel)
  }

  return {
    passwordDialogOpen,
    passwordInput,
    passwordError,
    passwordSubmitting,
    pendingPrivateChannel,
    submitPrivatePassword,
    openPasswordGate,
    needsPassword: ({ locked, roomId }: ChannelEntry): boolean =>
      locked && roomId > 0 && !verifiedRoomIds.has(roomId),
    /** The user is let into the room without its password. */
    admitTo: (roomId: number) => verifiedRoomIds.add(roomId),
  }
}
