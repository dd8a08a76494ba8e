import { ref } from 'vue'
import { blurFocused } from './blurFocused'

const rechargeOpen = ref(false)

function openRecharge(): void {
  blurFocused()
  rechargeOpen.value = true
}

function closeRecharge(): void {
  rechargeOpen.value = false
}

export const useRechargeDialog = () => ({ rechargeOpen, openRecharge, closeRecharge })
