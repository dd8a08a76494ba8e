/*
 * Loads the nine-patch picture of a bubble and paints it again whenever the picture, the canvas
 * size or the pixel ratio changes. The address leads to `loaded`, from which `loading`, `skin` and
 * `padding` are derived; an effect then draws the skin.
 */
import { createSharedComposable, useDevicePixelRatio, useResizeObserver } from '@vueuse/core'
import { computed, type Ref, ref, shallowRef, watch, watchPostEffect } from 'vue'
import {
  drawNinePatch,
  loadNinePatch,
  type NinePatch,
  ninePatchContentPadding,
} from '../media/ninePatch'

/**
 * Shared, so that many bubbles watch the pixel ratio only once.
 */
const usePixelRatio = createSharedComposable(useDevicePixelRatio)

/** Paints a bubble's picture on the canvas that lies behind the text. */
export function useChatBubbleSkin(
  image: () => string | undefined,
  canvas: Readonly<Ref<HTMLCanvasElement | null>>,
) {
  // Address and answer are replaced together, so an old skin never passes for that of a new
  // address. Without an image nothing is loading from the start.
  const loaded = shallowRef<{ address?: string; skin?: NinePatch }>({})
  const loading = computed(() => loaded.value.address !== image())
  const skin = computed(() => (loading.value ? undefined : loaded.value.skin))
  watch(
    image,
    async (address) => {
      const answer = address ? await loadNinePatch(address) : undefined
      // Answers may come out of order; one for an address no longer wanted is dropped.
      if (address === image()) loaded.value = { address, skin: answer }
    },
    { immediate: true },
  )

  const size = ref({ width: 0, height: 0 })
  useResizeObserver(canvas, ([entry]) => {
    if (entry) size.value = entry.contentRect
  })
  const { pixelRatio } = usePixelRatio()
  watchPostEffect(() => {
    const { width, height } = size.value
    if (!canvas.value || !skin.value || !width || !height) return
    // The canvas gets device pixels: 200 wide at a ratio of 1.5 makes 300. Setting its size also
    // wipes it, so drawing comes after.
    canvas.value.width = Math.round(width * pixelRatio.value)
    canvas.value.height = Math.round(height * pixelRatio.value)
    drawNinePatch(skin.value, canvas.value, pixelRatio.value)
  })

  return {
    loading,
    skin,
    padding: computed(() => {
      if (!skin.value) return
      const { top, right, bottom, left } = ninePatchContentPadding(skin.value)
      return `${top}px ${right}px ${bottom}px ${left}px`
    }),
  }
}
