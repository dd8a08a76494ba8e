import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { onImConnectionChanged, onImKickedOut } from './events'
import type { ImConnectionChange, ImCredential } from './vocabulary'

/** The connection to messaging as the IM host tells it, and the account that uses it. */
export const useImStore = defineStore('im', () => {
  const connectionStatus = ref<ImConnectionChange['status'] | 'idle'>('idle')
  const credential = shallowRef<ImCredential | null>(null)
  const kickReason = ref<string | null>(null)
  const isOnline = computed(() => connectionStatus.value === 'online')
  /** The line is lost, and may come back. */
  const isAway = computed(() => ['offline', 'connecting'].includes(connectionStatus.value))
  let subscriptions: (() => void)[] = []

  function applyConnection({ status, reason }: ImConnectionChange): void {
    connectionStatus.value = status
    kickReason.value = status === 'kicked' ? reason || 'kicked' : null
  }

  function setCredential(fresh: ImCredential | null): void {
    credential.value = fresh
  }

  function bindBridgeEvents(): void {
    if (subscriptions.length > 0) return
    subscriptions = [
      onImConnectionChanged(applyConnection),
      onImKickedOut(({ type }) => applyConnection({ status: 'kicked', reason: type?.trim() })),
    ]
  }

  function reset(): void {
    connectionStatus.value = 'idle'
    credential.value = null
    kickReason.value = null
  }

  function dispose(): void {
    for (const end of subscriptions) end()
    subscriptions = []
    reset()
  }

  return {
    connectionStatus,
    credential,
    kickReason,
    isOnline,
    isAway,
    applyConnection,
    setCredential,
    bindBridgeEvents,
    reset,
    dispose,
  }
})

/** The line is back after it was lost; told once, though each window's login says "online" anew. */
export function onImBackOnline(handler: () => void): () => void {
  let wasOnline = useImStore().isOnline
  return onImConnectionChanged(({ status }) => {
    const isOnline = status === 'online'
    if (isOnline && !wasOnline) handler()
    wasOnline = isOnline
  })
}

/** For the log lines of whoever depends on messaging. */
export function imStatusMeta(): { imStatus: string; imReason?: string } {
  const { connectionStatus, kickReason } = useImStore()
  return { imStatus: connectionStatus, ...(kickReason && { imReason: kickReason }) }
}
