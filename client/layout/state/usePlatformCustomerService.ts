import { defineStore } from 'pinia'
import { ref } from 'vue'

/** The platform's own staff; a club's staff has its own dialog, see `useClubCustomerService`. */
export const usePlatformCustomerService = defineStore('platformCustomerService', () => {
  const customerServiceOpen = ref(false)

  function openCustomerService(): void {
    customerServiceOpen.value = true
  }

  return { customerServiceOpen, openCustomerService }
})
