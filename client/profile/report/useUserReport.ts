import { computed, shallowReadonly, shallowRef } from 'vue'
import { readText } from '@/client/core/api/readers'
import { blurFocused } from '@/client/core/dialogs/blurFocused'

export interface UserReportPayload {
  targetUid: number
  displayName?: string
}

const payload = shallowRef<UserReportPayload | null>(null)
const visible = computed(() => payload.value !== null)

export function openUserReport({ targetUid, displayName }: UserReportPayload): void {
  if (!Number.isFinite(targetUid) || targetUid <= 0) return
  blurFocused()
  payload.value = { targetUid, displayName: readText(displayName) }
}

export function closeUserReport(): void {
  payload.value = null
}

/** The payload is a new object at each opening. */
export const useUserReport = () => ({ visible, payload: shallowReadonly(payload) })
