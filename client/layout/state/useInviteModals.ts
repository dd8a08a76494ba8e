import { defineStore } from 'pinia'
import { ref } from 'vue'

export const useInviteModals = defineStore('inviteModals', () => {
  const inviteFriendsOpen = ref(false)
  const inviteCodeOpen = ref(false)

  function openInviteFriends(): void {
    inviteFriendsOpen.value = true
  }

  function openInviteCode(): void {
    inviteCodeOpen.value = true
  }

  return { inviteFriendsOpen, inviteCodeOpen, openInviteFriends, openInviteCode }
})
