import { ApiError } from '../http/request'

/** Posts a form to an outside address, which gets none of the API's headers. */
export const postForm = (
  address: string,
  form: FormData,
  onProgress: (percent: number) => void,
): Promise<void> =>
  new Promise((resolve, reject) => {
    const post = new XMLHttpRequest()
    post.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable && total) onProgress(Math.min(100, Math.round((loaded / total) * 100)))
    }
    post.onload = () => {
      const { status, responseText } = post
      if (status >= 200 && status < 300) resolve()
      else reject(new ApiError(status, responseText || 'OSS 上传失败'))
    }
    post.onerror = () => reject(new ApiError(-1, '网络异常，上传失败'))
    post.onabort = () => reject(new ApiError(-1, '上传已取消'))
    post.open('POST', address)
    post.send(form)
  })
