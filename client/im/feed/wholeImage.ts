import { type InjectionKey, inject, provide } from 'vue'

const finder: InjectionKey<(url: string) => string> = Symbol('whole-image')

/** A quote has only the small size of a picture; the chat finds the whole one while it shows it. */
export const provideWholeImage = (find: (url: string) => string): void => provide(finder, find)

export const useWholeImage = (): ((url: string) => string) => inject(finder, (url: string) => url)
