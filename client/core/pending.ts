import { whenever } from '@vueuse/core'
import { defineComponent, type Ref } from 'vue'
import { showToast } from './http/toast'

/**
 * Neighbours that are called already and not built yet stand in their final files, with a neutral
 * answer made by what is here. Whoever builds one replaces its file's contents.
 */

export { default as PendingScreen } from './ui/PendingScreen.vue'

/** In place of what shows nothing until something happens. */
export const PendingOverlay = defineComponent({ name: 'PendingOverlay', render: () => null })

/** Marks a value or function that nobody misses for now. */
export const pending = <Neutral>(neutral: Neutral): Neutral => neutral

export const tellPending = (title: string): void => showToast(`${title}即将开放，敬请期待`, 'info')

/** What the user can open already: every click gets an answer. */
export function tellPendingOnceOpen(open: Ref<boolean>, title: string): void {
  whenever(open, () => {
    open.value = false
    tellPending(title)
  })
}
