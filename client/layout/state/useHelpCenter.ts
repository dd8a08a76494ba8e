import { ref } from 'vue'

const visible = ref(false)

function openHelpCenter(): void {
  visible.value = true
}

function closeHelpCenter(): void {
  visible.value = false
}

export const useHelpCenter = () => ({ visible, openHelpCenter, closeHelpCenter })
