import { errorText } from '@/shared/utils/errorText'
import { cleanFilename, imageExtension, replaceExtension } from '@/shared/utils/imageFilename'
import { getAppBridge } from '../bridge/appBridge'
import { showToast } from '../http/toast'

const saveFailed = '图片保存失败'

export function safeImageFileName(address: string, name = ''): string {
  const path = URL.canParse(address) ? new URL(address).pathname : address.trim()
  const lastSegment = path.split('/').at(-1) ?? ''
  const base = cleanFilename(name) || cleanFilename(lastSegment) || `image-${Date.now()}`
  return imageExtension(base) ? base : replaceExtension(base, imageExtension(path) ?? '.png')
}

/** The desktop process asks where to, and downloads; cancelling is no failure. */
export async function saveViewerImage(address: string, name?: string): Promise<void> {
  try {
    const image = { url: address, filename: safeImageFileName(address, name) }
    const answer = await getAppBridge()?.app.saveRemoteImage(image)
    if (answer?.success) showToast('图片已保存', 'success')
    else if (answer && 'error' in answer) showToast(answer.error || saveFailed, 'error')
  } catch (failure) {
    showToast(errorText(failure, saveFailed), 'error')
  }
}
