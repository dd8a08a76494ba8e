import { defineStore } from 'pinia'
import { reactive } from 'vue'
import { fetchRegions, type RegionRecord } from './basicInfoApi'

/** All regions that were read so far; they outlive the form that asked for them. */
export const useRegions = defineStore('regions', () => {
  const regionCache = reactive(new Map<string, RegionRecord>())
  const loading = new Map<number, Promise<void>>()

  /** Reads what lies directly below a region, or the provinces below 0, once for all who ask. */
  function loadRegionLevel(pid: number, level: number): Promise<void> {
    const read = async () => {
      for (const region of await fetchRegions({ level, pid })) {
        regionCache.set(String(region.id), region)
      }
    }
    const request = loading.get(pid) ?? read().finally(() => loading.delete(pid))
    loading.set(pid, request)
    return request
  }

  return { regionCache, loadRegionLevel }
})
