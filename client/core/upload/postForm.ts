import { ApiError } from '../http/request'

/** Posts a form to an outside address, which gets none of the API's headers. */
export const postForm = (
  address: string,
  form: FormData,
  onProgress: (percent: number) => void,
): Promise<void> =>
  new Promise((resolve, reject) => {
    const post = new XMLHttpRequest()
    const fail = () => reject(new ApiError(-1, '网络异常，上传失败'))

    // A connection may die without a word, and nobody should wait for it forever.
    let patience: number | undefined
    const expectMore = () => {
      clearTimeout(patience)
      patience = window.setTimeout(() => {
        fail()
        post.abort()
      }, 30_000)
    }
    post.onloadend = () => clearTimeout(patience)

    post.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      expectMore()
      if (lengthComputable && total) onProgress(Math.min(100, Math.round((loaded / total) * 100)))
    }
    post.onload = () => {
      const { status, responseText } = post
      if (status >= 200 && status < 300) resolve()
      else reject(new ApiError(status, responseText || 'OSS 上传失败'))
    }
    post.onerror = fail
    post.onabort = () => reject(new ApiError(-1, '上传已取消'))
    post.open('POST', address)
    post.send(form)
    expectMore()
  })
