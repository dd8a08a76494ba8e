import { onMounted, reactive, ref, watch } from 'vue'
import { attempt } from '@/client/core/http/attempt'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useUserStore } from '@/client/core/stores/user'
import { useOssUpload } from '@/client/core/upload/useOssUpload'
import { saveProfile } from '../shared/changeProfile'
import { toBasicInfoForm, toChanges, untouchedFields } from './basicInfo'

export function useBasicInfoForm() {
  const user = useUserStore()
  /** As the server last had it. */
  let shown = toBasicInfoForm(user.profile)
  const form = reactive({ ...shown })
  const saving = ref(false)
  const { isUploading, progress, pickAndUploadImage } = useOssUpload()

  onMounted(() => user.refreshHobbies({ silent: true }).catch(() => undefined))
  watch(
    () => user.profile,
    (profile) => {
      if (!profile) return
      Object.assign(form, untouchedFields(profile, form, shown))
      shown = toBasicInfoForm(profile)
    },
  )

  async function saveBasicInfo(): Promise<void> {
    const changes = toChanges(form, user.profile)
    if (!changes.nickname) {
      showToast('请输入昵称', 'error')
      return
    }
    saving.value = true
    const before = shown
    // The server may keep something else than what it is sent, and the form shows that then.
    shown = { ...form }
    const texts = { done: '资料已保存', failed: '资料保存失败' }
    if (!(await attempt(saveProfile(changes), texts))) shown = before
    saving.value = false
  }

  /** An avatar that couldn't be saved stays in the form, whose next saving sends it. */
  async function uploadProfileAvatar(): Promise<void> {
    try {
      const picked = await pickAndUploadImage({ maxBytes: 5 * 1024 * 1024 })
      if (!picked) return
      form.avatar = picked.url
      await saveProfile({ avatar: picked.url })
      showToast('头像已更新', 'success')
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, '头像上传失败'), 'error')
    }
  }

  return { form, saving, isUploading, progress, saveBasicInfo, uploadProfileAvatar }
}
