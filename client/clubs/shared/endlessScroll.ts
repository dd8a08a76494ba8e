import { nextTick, type Ref } from 'vue'

type Area = Readonly<Ref<HTMLElement | null | undefined>>

/** A page that is put aside tells of a scroll too, and then measures nothing. */
export const isNearEnd = (
  { scrollTop, clientHeight, scrollHeight }: HTMLElement,
  distance: number,
): boolean => clientHeight > 0 && scrollTop + clientHeight >= scrollHeight - distance

/**
 * Loads pages until the area can scroll, in a tall window too. `loadPage` answers false when it did
 * nothing. A page that is put aside measures nothing: it waits until it is shown again.
 */
export async function fillArea(
  area: Area,
  mostRounds: number,
  loadPage: () => Promise<boolean>,
): Promise<void> {
  for (let round = 0; round < mostRounds; round++) {
    await nextTick()
    const element = area.value
    if (!element?.isConnected || element.scrollHeight > element.clientHeight + 2) return
    if (!(await loadPage())) return
  }
}
