import { computed, ref, watch } from 'vue'
import type { CatalogItem } from '../appearance/records'
import { catalogItemPreviewUrls } from '../appearance/resolve'

/** What an item looks like; whoever draws it says whether the picture could be had. */
export function useItemPreview(source: () => CatalogItem) {
  const urls = computed(() => catalogItemPreviewUrls(source()))
  const failed = ref(false)
  const missingText = computed(() => (failed.value ? '预览加载失败' : '暂无预览'))

  watch([() => urls.value.staticUrl, () => urls.value.animatedUrl], () => {
    failed.value = false
  })

  return { urls, failed, missingText }
}
