/** Those who wait, in their order: under a flood what is shown stays close to now. */
export const latestWaiting = <Item>(waiting: readonly Item[]): Item[] => waiting.slice(-6)
