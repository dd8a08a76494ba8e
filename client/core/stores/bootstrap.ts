import { defineStore } from 'pinia'
import { ref } from 'vue'

export interface BootstrapStepRecord {
  id: string
  status: 'running' | 'ready' | 'failed'
  error: string | null
}

/** How far the main window's loading has come; one record for each step that has begun. */
export const useBootstrapStore = defineStore('bootstrap', () => {
  const status = ref<'idle' | 'running' | 'ready' | 'failed'>('idle')
  const steps = ref<Record<string, BootstrapStepRecord>>({})

  const start = () => {
    status.value = 'running'
  }
  const finish = () => {
    status.value = 'ready'
  }
  const fail = () => {
    status.value = 'failed'
  }
  function markStep(
    id: string,
    stepStatus: BootstrapStepRecord['status'],
    error: string | null = null,
  ): void {
    steps.value[id] = { id, status: stepStatus, error }
  }

  return { status, steps, start, finish, fail, markStep }
})
