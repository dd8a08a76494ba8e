import { defineStore } from 'pinia'
import { ref } from 'vue'

export const useGlobalSearch = defineStore('globalSearch', () => {
  const searchOpen = ref(false)

  function openSearch(): void {
    searchOpen.value = true
  }

  return { searchOpen, openSearch }
})
