import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { readNumber } from '../api/readers'

/** Lists of clubs watch `followVersion` and load again when it rises. */
export const useClubStore = defineStore('club', () => {
  const followVersion = ref(0)
  /** The club that was followed or left last, for other pages that show it. */
  const lastChange = shallowRef<{ clubId: number; followed: boolean }>()

  function notifyFollowChanged(change?: typeof lastChange.value): void {
    followVersion.value += 1
    lastChange.value = change
  }

  return { followVersion, lastChange, notifyFollowChanged }
})

export const formatClubScore = (score: unknown): string => readNumber(score)?.toFixed(1) ?? '-'
