import { showToast } from '../http/toast'

/** Copies a text, tells the user whether it worked, and answers it. */
export async function copyText(
  text: string,
  { done = '复制成功', failed = '复制失败' } = {},
): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    showToast(done, 'success')
    return true
  } catch {
    showToast(failed, 'error')
    return false
  }
}
