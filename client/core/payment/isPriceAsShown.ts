import { showToast } from '../http/toast'

/**
 * To ask before paying: prices change under an open dialog, and the user has agreed to the one that it
 * shows. `readAgain` brings the newest; where it fails, nothing may be paid, so its failure is thrown.
 */
export async function isPriceAsShown(
  shown: () => number | string,
  readAgain: () => Promise<unknown>,
  changed = '价格有变动，请确认后再下单',
): Promise<boolean> {
  const agreed = shown()
  await readAgain()
  const isSame = shown() === agreed
  if (!isSame) showToast(changed, 'warning')
  return isSame
}
