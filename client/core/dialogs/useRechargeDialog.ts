import { defineStore } from 'pinia'
import { ref } from 'vue'

export const useRechargeDialog = defineStore('rechargeDialog', () => {
  const rechargeOpen = ref(false)

  function openRecharge(): void {
    rechargeOpen.value = true
  }

  function closeRecharge(): void {
    rechargeOpen.value = false
  }

  return { rechargeOpen, openRecharge, closeRecharge }
})
