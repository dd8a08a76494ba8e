import { ref } from 'vue'

const visible = ref(false)

function openExamDrawer(): void {
  visible.value = true
}

function closeExamDrawer(): void {
  visible.value = false
}

const toggleExamDrawer = () => (visible.value ? closeExamDrawer() : openExamDrawer())

export const useExamDrawer = () => ({ visible, openExamDrawer, closeExamDrawer, toggleExamDrawer })
