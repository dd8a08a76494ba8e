import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { readText } from '@/client/core/api/readers'

export interface UserReportPayload {
  targetUid: number
  displayName?: string
}

/** The payload is a new object at each opening. */
export const useUserReport = defineStore('userReport', () => {
  const payload = shallowRef<UserReportPayload | null>(null)
  return { payload, visible: computed(() => payload.value !== null) }
})

export function openUserReport({ targetUid, displayName }: UserReportPayload): void {
  if (!Number.isFinite(targetUid) || targetUid <= 0) return
  useUserReport().payload = { targetUid, displayName: readText(displayName) }
}

export function closeUserReport(): void {
  useUserReport().payload = null
}
