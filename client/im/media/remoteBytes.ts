import { getAppBridge } from '@/client/core/bridge/appBridge'

/** The bytes of any address; those of other hosts come through the desktop process. */
export async function fetchRemoteBytes(address: string): Promise<ArrayBuffer> {
  const url = new URL(address, location.href)
  if (url.origin === location.origin) {
    const response = await fetch(url)
    if (!response.ok) throw new Error(`远程资源下载失败：${response.status}`)
    return response.arrayBuffer()
  }
  const answer = await getAppBridge()?.app.readRemoteBytes({ url: url.href })
  if (!answer?.success) throw new Error(answer?.error || '远程资源下载失败')
  return new Uint8Array(answer.bytes).buffer
}
