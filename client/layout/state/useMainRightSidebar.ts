import { readonly, ref } from 'vue'

const storageKey = 'lumora:main-right-sidebar-open'

const isMainRightSidebarOpen = ref(readStored() !== 'false')

/** Storage may be switched off or full; the toolbar then shows at every start. */
function readStored(): string | null {
  try {
    return localStorage.getItem(storageKey)
  } catch {
    return null
  }
}

function setMainRightSidebarOpen(open: boolean): void {
  isMainRightSidebarOpen.value = open
  try {
    localStorage.setItem(storageKey, String(open))
  } catch {
    // The choice holds for as long as the page lives.
  }
}

const toggleMainRightSidebar = () => setMainRightSidebarOpen(!isMainRightSidebarOpen.value)

export const useMainRightSidebar = () => ({
  isMainRightSidebarOpen: readonly(isMainRightSidebarOpen),
  toggleMainRightSidebar,
  setMainRightSidebarOpen,
})
