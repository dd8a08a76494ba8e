import { ref } from 'vue'

const customerServiceOpen = ref(false)

function openCustomerService(): void {
  customerServiceOpen.value = true
}

/** The platform's own staff; a club's staff has its own dialog, see `useClubCustomerService`. */
export const usePlatformCustomerService = () => ({ customerServiceOpen, openCustomerService })
