import { defineStore } from 'pinia'
import { ref } from 'vue'
import { storedText } from '@/client/core/storage/storedText'

const storedChoice = storedText('lumora:main-right-sidebar-open')

export const useMainRightSidebar = defineStore('mainRightSidebar', () => {
  const isMainRightSidebarOpen = ref(storedChoice.read() !== 'false')

  function setMainRightSidebarOpen(open: boolean): void {
    isMainRightSidebarOpen.value = open
    storedChoice.write(String(open))
  }

  const toggleMainRightSidebar = () => setMainRightSidebarOpen(!isMainRightSidebarOpen.value)

  return { isMainRightSidebarOpen, toggleMainRightSidebar, setMainRightSidebarOpen }
})
