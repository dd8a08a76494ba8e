import { computed, reactive, ref } from 'vue'
import { attempt } from '../http/attempt'
import { useOssUpload } from './useOssUpload'

/** Pictures that the user uploads one by one, to be bound to `PictureTiles`. */
export function usePictureList(max = 9) {
  const { pickAndUploadImage, isUploading, progress } = useOssUpload()
  const pictures = ref<string[]>([])

  const onAdd = () =>
    attempt(
      pickAndUploadImage().then((uploaded) => {
        if (uploaded && pictures.value.length < max) pictures.value.push(uploaded.url)
      }),
      { failed: '图片上传失败' },
    )

  return reactive({
    max,
    pictures,
    progress: computed(() => (isUploading.value ? progress.value : undefined)),
    onAdd,
    onRemove: (index: number) => pictures.value.splice(index, 1),
  })
}
