import { defineStore } from 'pinia'
import { ref } from 'vue'

export const useExamDrawer = defineStore('examDrawer', () => {
  const visible = ref(false)

  function openExamDrawer(): void {
    visible.value = true
  }

  function closeExamDrawer(): void {
    visible.value = false
  }

  const toggleExamDrawer = () => (visible.value ? closeExamDrawer() : openExamDrawer())

  return { visible, openExamDrawer, closeExamDrawer, toggleExamDrawer }
})
