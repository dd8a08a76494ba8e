import { defineStore } from 'pinia'
import { ref } from 'vue'
import { blurFocused } from './blurFocused'

export const useRechargeDialog = defineStore('rechargeDialog', () => {
  const rechargeOpen = ref(false)

  function openRecharge(): void {
    blurFocused()
    rechargeOpen.value = true
  }

  function closeRecharge(): void {
    rechargeOpen.value = false
  }

  return { rechargeOpen, openRecharge, closeRecharge }
})
