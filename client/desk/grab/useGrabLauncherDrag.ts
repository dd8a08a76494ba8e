import { useWindowSize } from '@vueuse/core'
import { computed, shallowRef } from 'vue'
import { useRoute } from 'vue-router'
import { useDrag } from '@/client/core/ui/useDrag'
import {
  clampGrabLauncherPosition,
  defaultGrabLauncherPosition,
  loadGrabLauncherPosition,
  saveGrabLauncherPosition,
} from './grabLauncherPosition'

/** Rooms and requests have their main buttons at the foot, where the launcher would stand. */
const footHeight = 80

/** Lets the user put the launcher anywhere in the window. */
export function useGrabLauncherDrag({ withRightSidebar }: { withRightSidebar: () => boolean }) {
  const { width, height } = useWindowSize()
  const route = useRoute()
  const hasFoot = () => route.meta.fullWidthContent || route.name === 'club-self-order'
  const bottom = () => height.value - (hasFoot() ? footHeight : 0)
  /** Where the user has put it, if they did. */
  const placed = shallowRef(loadGrabLauncherPosition())
  const position = computed(() =>
    placed.value
      ? clampGrabLauncherPosition(placed.value, width.value, height.value)
      : defaultGrabLauncherPosition(width.value, bottom(), withRightSidebar()),
  )
  const drag = useDrag({
    position: () => position.value,
    moveTo(moved) {
      placed.value = moved
    },
    onDropped: () => saveGrabLauncherPosition(position.value),
  })

  return {
    ...drag,
    launcherStyle: computed(() => ({
      left: `${position.value.x}px`,
      top: `${position.value.y}px`,
    })),
  }
}
