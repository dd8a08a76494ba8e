import { type ComputedRef, computed } from 'vue'

/** What an overlay shows; while it fades out, what it showed last: the rest may be over by then. */
export const shownWhile = <Shown>(isOpen: () => boolean, read: () => Shown): ComputedRef<Shown> =>
  computed<Shown>((last) => (last === undefined || isOpen() ? read() : last))
