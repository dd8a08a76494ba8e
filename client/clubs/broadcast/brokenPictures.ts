import { reactive } from 'vue'

/** Addresses that failed to load; nobody has to see them fail again. */
export const brokenPictures = reactive(new Set<string>())
