import { ref } from 'vue'

const searchOpen = ref(false)

function openSearch(): void {
  searchOpen.value = true
}

export const useGlobalSearch = () => ({ searchOpen, openSearch })
