/** When a later message of a send fails, the composer keeps the rest: these don't go again. */
export const sentFiles = new WeakSet<File>()
