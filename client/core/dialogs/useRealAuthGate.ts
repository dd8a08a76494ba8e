import { defineStore } from 'pinia'
import { ref } from 'vue'
import type { RealAuthGateRequest } from '../http/request'

/** The server asks for a verified real name before it does what was requested. */
export const useRealAuthGate = defineStore('realAuthGate', () => {
  const open = ref(false)
  const qrUrl = ref('')
  /** Seconds; 0: the server didn't say. */
  const expireIn = ref(0)

  function updateQr(url: string | undefined, seconds: number | undefined): void {
    qrUrl.value = url ?? ''
    expireIn.value = Number(seconds) || 0
  }

  function openGate(gate: Partial<RealAuthGateRequest> = {}): void {
    updateQr(gate.url, gate.expireIn)
    open.value = true
  }

  function closeGate(): void {
    open.value = false
  }

  return { open, qrUrl, expireIn, openGate, updateQr, closeGate }
})
