import { ref } from 'vue'

const rechargeOpen = ref(false)

function openRecharge(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  rechargeOpen.value = true
}

function closeRecharge(): void {
  rechargeOpen.value = false
}

export const useRechargeDialog = () => ({ rechargeOpen, openRecharge, closeRecharge })
