import { defineStore } from 'pinia'
import { ref } from 'vue'

export const useHelpCenter = defineStore('helpCenter', () => {
  const visible = ref(false)

  function openHelpCenter(): void {
    visible.value = true
  }

  function closeHelpCenter(): void {
    visible.value = false
  }

  return { visible, openHelpCenter, closeHelpCenter }
})
