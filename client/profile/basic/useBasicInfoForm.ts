import { onMounted, reactive, ref, watch } from 'vue'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useUserStore } from '@/client/core/stores/user'
import { useOssUpload } from '@/client/core/upload/useOssUpload'
import { changeProfile, saveProfile } from '../shared/changeProfile'
import { changesOf, EmotionStatus, toBasicInfoForm, untouchedFields } from './basicInfo'
import { updateUserInfo } from './basicInfoApi'

export function useBasicInfoForm() {
  const user = useUserStore()
  /** What the server has, as far as the form knows. */
  let shown = toBasicInfoForm(user.profile)
  // Whoever has never said so is shown as single, and saves that with the rest.
  const form = reactive({ ...shown, relationship: shown.relationship ?? EmotionStatus.SINGLE })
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
    if (!form.nickname.trim()) {
      showToast('请输入昵称', 'error')
      return
    }
    saving.value = true
    const sent = { ...form }
    const changes = changesOf(sent, shown)
    const isChanged = Object.keys(changes).length > 0
    const saved = await changeProfile(
      isChanged ? updateUserInfo(changes, { silent: true }) : Promise.resolve(),
      { done: '资料已保存', failed: '资料保存失败' },
    )
    // The server may have kept something else, which the form shows as soon as it's read.
    if (saved) shown = sent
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
