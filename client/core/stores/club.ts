import { defineStore } from 'pinia'
import { ref } from 'vue'
import { readNumber } from '../api/readers'

/** Lists of clubs watch `followVersion` and load again when it rises. */
export const useClubStore = defineStore('club', () => {
  const followVersion = ref(0)

  function notifyFollowChanged(): void {
    followVersion.value += 1
  }

  return { followVersion, notifyFollowChanged }
})

export const formatClubScore = (score: unknown): string => readNumber(score)?.toFixed(1) ?? '-'
