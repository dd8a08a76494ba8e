import { ref } from 'vue'
import { randomId } from '@/shared/utils/requestId'
import { ApiError } from '../http/request'
import { pickLocalFile } from './pickLocalFile'
import { postForm } from './postForm'
import { getUploadSign, type UploadSign } from './uploadSign'

export interface OssUploadResult {
  /** The file's address, which the API is told afterwards. */
  url: string
  key: string
  host: string
}

export interface UploadOptions {
  /** The object's whole name; a random one when absent. */
  filename?: string
  successActionStatus?: string
}

export interface ImageUploadOptions extends UploadOptions {
  maxBytes?: number
}

const imageTypes = 'image/jpeg,image/png,image/gif,image/webp,image/bmp,image/jpg'
const mebibyte = 1024 * 1024

/** Sends files straight to the object storage, with a policy that the API signs for each. */
export function useOssUpload() {
  const isUploading = ref(false)
  const progress = ref(0)

  async function upload(file: File, options: UploadOptions = {}): Promise<OssUploadResult> {
    isUploading.value = true
    progress.value = 0
    try {
      const sign = await getUploadSign({ silent: true })
      requireComplete(sign)
      const key = joinPath(sign.dir, options.filename ?? randomName(file.name))
      await postForm(sign.host, uploadForm(sign, key, file, options), (percent) => {
        progress.value = percent
      })
      return { url: joinPath(sign.host, key.replace(/^\//, '')), key, host: sign.host }
    } finally {
      isUploading.value = false
    }
  }

  async function uploadImage(
    file: File,
    { maxBytes = 10 * mebibyte, ...options }: ImageUploadOptions = {},
  ): Promise<OssUploadResult> {
    if (!file.type.startsWith('image/')) throw new ApiError(1, '请选择图片文件')
    if (file.size > maxBytes) {
      throw new ApiError(1, `图片大小不能超过 ${Math.floor(maxBytes / mebibyte)}MB`)
    }
    return upload(file, options)
  }

  async function pickAndUploadImage(options?: ImageUploadOptions): Promise<OssUploadResult | null> {
    const file = await pickLocalFile(imageTypes)
    return file && uploadImage(file, options)
  }

  return { isUploading, progress, upload, uploadImage, pickAndUploadImage, pickLocalFile }
}

function requireComplete({ accessid, expire, ...needed }: UploadSign): void {
  if (Object.values(needed).some((text) => !text.trim())) {
    throw new ApiError(1, '上传凭证无效，请重试')
  }
}

const joinPath = (folder: string, name: string) =>
  folder.endsWith('/') ? folder + name : `${folder}/${name}`

function randomName(original: string): string {
  const dot = original.lastIndexOf('.')
  const extension = dot > 0 ? original.slice(dot).toLowerCase() : ''
  return randomId() + extension
}

/** The storage reads the fields in this order and ignores what follows the file. */
function uploadForm(sign: UploadSign, key: string, file: File, options: UploadOptions): FormData {
  const form = new FormData()
  form.append('success_action_status', options.successActionStatus ?? '200')
  form.append('policy', sign.policy)
  form.append('x-oss-signature', sign.signature)
  form.append('x-oss-signature-version', sign.x_oss_signature_version)
  form.append('x-oss-credential', sign.x_oss_credential)
  form.append('x-oss-date', sign.x_oss_date)
  form.append('key', key)
  form.append('file', file)
  return form
}
