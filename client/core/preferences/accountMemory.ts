import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import {
  type AccountMemoryPatch,
  createDefaultAccountMemory,
  mergeAccountMemory,
} from '@/shared/settings/accountMemorySchema'
import { getAppBridge, toPlain } from '../bridge/appBridge'
import { createLogger, failureWarner } from '../log/logger'
import { userContextOpened } from './userContext'

const warn = failureWarner(createLogger('账号记忆'))

/** What the client remembers of the signed-in user. */
export const useAccountMemory = defineStore('accountMemory', () => {
  const memory = shallowRef(createDefaultAccountMemory())
  const hydrated = ref(false)
  /** Changes made before the stored record was read. */
  let queued: AccountMemoryPatch = {}
  let subscribed = false

  async function hydrate(): Promise<void> {
    await userContextOpened()
    let failed = false
    const fail = (failure: unknown) => {
      failed = true
      warn('账号记忆 hydrate 失败')(failure)
    }

    adoptStored(await getAppBridge()?.accountMemory.get().catch(fail))
    const waiting = queued
    queued = {}
    hydrated.value = true

    if (Object.keys(waiting).length === 0) return
    if (!failed) await write(waiting).catch(fail)
    if (failed) await write(waiting).catch(warn('账号记忆补写失败'))
  }

  function adoptStored(stored: unknown): void {
    const read = mergeAccountMemory(createDefaultAccountMemory(), stored)
    memory.value = mergeAccountMemory(read, queued)
  }

  function patch(changes: AccountMemoryPatch): void {
    memory.value = mergeAccountMemory(memory.value, changes)
    if (hydrated.value) void write(changes).catch(warn('账号记忆持久化失败'))
    else queued = { ...queued, ...changes }
  }

  function ensureSubscription(): void {
    if (subscribed) return
    subscribed = true
    getAppBridge()?.accountMemory.onChanged(adoptStored)
  }

  function reset(): void {
    queued = {}
    hydrated.value = false
    memory.value = createDefaultAccountMemory()
  }

  return { memory, hydrated, hydrate, reset, ensureSubscription, patch }
})

const write = async (changes: AccountMemoryPatch) =>
  getAppBridge()?.accountMemory.patch(toPlain(changes))
