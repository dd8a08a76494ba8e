import type { ComponentPublicInstance } from 'vue'

const viewportMarkers = '[data-slot="scroll-area-viewport"], [data-reka-scroll-area-viewport]'

/** The element that scrolls inside a scroll area. */
export function findScrollAreaViewport(
  component: ComponentPublicInstance | null | undefined,
): HTMLElement | null {
  const root: unknown = component?.$el
  return root instanceof Element ? root.querySelector<HTMLElement>(viewportMarkers) : null
}

/** What a template reference to a list's frame may hold: a scroll area, or the element itself. */
export type ScrollTarget = HTMLElement | ComponentPublicInstance | null | undefined

export const scrollElementOf = (target: ScrollTarget): HTMLElement | null =>
  target instanceof HTMLElement ? target : findScrollAreaViewport(target)
