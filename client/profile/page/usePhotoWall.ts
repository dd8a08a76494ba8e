import { ref } from 'vue'
import { isAuditPassed } from '@/client/core/api/mediaAudit'
import { setProfileCover, type UserPhoto } from '@/client/core/api/user'
import { showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'
import { attempt } from '@/client/core/http/attempt'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useOssUpload } from '@/client/core/upload/useOssUpload'
import { changeProfile } from '../shared/changeProfile'
import { addMyPhoto, deleteMyPhotos, getMyPhotos } from './photoApi'

const quiet = { silent: true }

const readPhotos = async () => (await getMyPhotos({ page: 1, size: 30 }, quiet)).list

/** The photos on the user's page, also those whose audit still runs or has failed. */
export function usePhotoWall() {
  const photos = ref<UserPhoto[]>([])
  const loading = ref(true)
  const { isUploading, progress, pickAndUploadImage } = useOssUpload()
  const latest = latestOnly()

  async function load(): Promise<void> {
    // Where they can't be read, those that are shown stay.
    const answer = await latest(readPhotos(), load).catch(() => photos.value)
    if (!answer) return
    photos.value = answer
    loading.value = false
  }

  onFailedChange(['/user/userPhotos'], load)

  async function upload(): Promise<void> {
    try {
      const picked = await pickAndUploadImage({ maxBytes: 5 * 1024 * 1024 })
      if (!picked) return
      const { url } = picked
      await addMyPhoto({ url }, quiet).catch(
        // Uploaded once more, it would stand there twice.
        afterLostAnswer(async () => (await readPhotos()).find((photo) => photo.url === url)),
      )
      showToast('相册照片已上传', 'success')
      await load()
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, '上传相册照片失败'), 'error')
    }
  }

  async function setAsCover({ url, audit_status }: UserPhoto): Promise<void> {
    if (!isAuditPassed(audit_status)) {
      showToast('仅审核通过的照片可设为封面', 'error')
      return
    }
    const description = '将此照片设为个人主页封面？'
    if (!(await showAppConfirm({ title: '设为封面', description, confirmLabel: '确认' }))) return
    const texts = { done: '封面已更新', failed: '设置封面失败' }
    await changeProfile(setProfileCover(url, quiet), texts)
  }

  async function remove({ id }: UserPhoto): Promise<void> {
    const confirmed = await showAppConfirm({
      title: '删除相册照片',
      description: '删除后这张照片不会再展示在个人主页，确认继续？',
      confirmLabel: '删除',
      destructive: true,
    })
    if (!confirmed) return
    const texts = { done: '相册照片已删除', failed: '删除相册照片失败' }
    if (await attempt(deleteMyPhotos([id], quiet), texts)) await load()
  }

  return { photos, loading, isUploading, progress, load, upload, setAsCover, remove }
}
