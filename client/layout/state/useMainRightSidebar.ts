import { readonly, ref } from 'vue'
import { storedText } from '@/client/core/storage/storedText'

const storedChoice = storedText('lumora:main-right-sidebar-open')
const isMainRightSidebarOpen = ref(storedChoice.read() !== 'false')

function setMainRightSidebarOpen(open: boolean): void {
  isMainRightSidebarOpen.value = open
  storedChoice.write(String(open))
}

const toggleMainRightSidebar = () => setMainRightSidebarOpen(!isMainRightSidebarOpen.value)

export const useMainRightSidebar = () => ({
  isMainRightSidebarOpen: readonly(isMainRightSidebarOpen),
  toggleMainRightSidebar,
  setMainRightSidebarOpen,
})
