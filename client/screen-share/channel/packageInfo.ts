import { shallowRef } from 'vue'
import { delay } from '@/shared/utils/delay'
import type { ScreenPackageInfo } from '../api/records'
import { getScreenPackageInfo } from '../api/screenShareApi'

const patienceMs = 2500

/** The user's screen-share package. */
export function usePackageInfo() {
  const packageInfo = shallowRef<ScreenPackageInfo | null>(null)

  async function load(): Promise<void> {
    packageInfo.value = await getScreenPackageInfo()
  }

  /** Answers whether it arrived before the user gets impatient; it counts later, too. */
  const refreshPackageInfo = (): Promise<boolean> =>
    Promise.race([
      load().then(
        () => true,
        () => false,
      ),
      delay(patienceMs).then(() => false),
    ])
  void refreshPackageInfo()

  return { packageInfo, refreshPackageInfo }
}
