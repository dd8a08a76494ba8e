import { ref } from 'vue'

const inviteFriendsOpen = ref(false)
const inviteCodeOpen = ref(false)

function openInviteFriends(): void {
  inviteFriendsOpen.value = true
}

function openInviteCode(): void {
  inviteCodeOpen.value = true
}

export const useInviteModals = () => ({
  inviteFriendsOpen,
  inviteCodeOpen,
  openInviteFriends,
  openInviteCode,
})
