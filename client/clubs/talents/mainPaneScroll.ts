import { type InjectionKey, inject, provide, type Ref, shallowRef } from 'vue'

type ScrollPane = Readonly<Ref<HTMLElement | null>>
const mainPaneScroll: InjectionKey<ScrollPane> = Symbol('main pane scroll')

/** A list on the page grows with this area's scrolling, and doesn't while there is none. */
export const provideMainPaneScroll = (pane: ScrollPane): void => provide(mainPaneScroll, pane)

export const useMainPaneScroll = (): ScrollPane => inject(mainPaneScroll, shallowRef(null))
