import { useResizeObserver } from '@vueuse/core'
import { type MaybeRefOrGetter, type Ref, ref, toValue, watch } from 'vue'
import { useRoute } from 'vue-router'

/** What the title bar's parts take, in pixels. */
export interface TitleBarWidths {
  titleBar: number
  navigation: number
  /** The most that is kept free for the navigation, which can scroll. */
  reservedNavigation: number
  toolbar: number
  windowControls: number
  /** What stands between the navigation and the promo actions. */
  leading: number
}

const padding = 32
const fullPromoActions = 549
const gap = 16
/** Coming back to the full form takes more room than keeping it, so that the bar doesn't flicker. */
const allowance = 24

export function isPromoCompact(widths: TitleBarWidths, wasCompact: boolean): boolean {
  const { titleBar, navigation, reservedNavigation, toolbar, windowControls, leading } = widths
  const trailing = toolbar + windowControls + gap
  const needed =
    padding + Math.min(navigation, reservedNavigation) + fullPromoActions + trailing + leading
  return needed > titleBar - (wasCompact ? allowance : 0)
}

type Measured = Readonly<Ref<HTMLElement | null | undefined>>

/** Whether the promo actions have to shrink to icons. */
export function usePromoCompactLayout(
  elements: Record<'titleBar' | 'navigation' | 'toolbar' | 'windowControls', Measured>,
  reservedNavigation: MaybeRefOrGetter<number>,
  leading: MaybeRefOrGetter<number>,
) {
  const route = useRoute()
  const promoCompact = ref(false)

  function recheckPromoLayout(): void {
    const titleBar = elements.titleBar.value
    const navigation = elements.navigation.value
    const toolbar = elements.toolbar.value
    const windowControls = elements.windowControls.value
    if (!titleBar || !navigation || !toolbar || !windowControls) return
    const widths = {
      titleBar: titleBar.clientWidth,
      navigation: navigation.scrollWidth,
      reservedNavigation: toValue(reservedNavigation),
      toolbar: toolbar.offsetWidth,
      windowControls: windowControls.offsetWidth,
      leading: toValue(leading),
    }
    promoCompact.value = isPromoCompact(widths, promoCompact.value)
  }

  // It tells of the first layout too, and doesn't hold up the window's first picture.
  useResizeObserver(Object.values(elements), recheckPromoLayout)
  // Measured once the new navigation stands, and before it is painted.
  watch(() => [route.fullPath, toValue(reservedNavigation), toValue(leading)], recheckPromoLayout, {
    flush: 'post',
  })

  return promoCompact
}
