const openDialogs = () => [...document.querySelectorAll('.overlay-dialog[data-state=open]')]
const uppermost = () => openDialogs().at(-1)

/** Milliseconds; a server that doesn't answer shall hold nobody for longer. */
const patience = 20_000

/**
 * Whether a button in the uppermost dialog's footer is loading. The dialog stays then, whatever the user
 * presses: closed and opened anew, it could be asked for the same once more.
 */
export function isAtWork(): boolean {
  const busy = uppermost()?.querySelectorAll<HTMLElement>('footer [data-loading-since]') ?? []
  return [...busy].some(
    ({ dataset }) => performance.now() - Number(dataset.loadingSince) < patience,
  )
}

const isUnsaved = (dialog?: Element) =>
  Boolean(dialog?.querySelector('textarea:not(:placeholder-shown), [data-unsaved]'))

/** Whether closing it would throw away a text, or what else says of itself that it isn't kept yet. */
export const holdsUnsaved = (): boolean => isUnsaved(uppermost())

/** The same for all that lie over one another. */
export const holdAnyUnsaved = (): boolean => openDialogs().some(isUnsaved)
