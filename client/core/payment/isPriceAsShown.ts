import { showToast } from '../http/toast'

/**
 * To ask before paying: prices change under an open dialog, and the user has agreed to the one that it
 * shows. One that was closed meanwhile shows none: nobody pays then, or hears of it. `readAgain` brings
 * the newest; where it fails, nothing may be paid, so its failure is thrown.
 */
export async function isPriceAsShown(
  shown: () => number | string | undefined,
  readAgain: () => Promise<unknown>,
  changed = '价格有变动，请确认后再下单',
): Promise<boolean> {
  const agreed = shown()
  await readAgain()
  const now = shown()
  if (now === undefined) return false
  if (now !== agreed) showToast(changed, 'warning')
  return now === agreed
}
