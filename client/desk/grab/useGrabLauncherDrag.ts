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

/** Rooms have their chat's composer at the foot, whose buttons the launcher would hide. */
const composerHeight = 80

/** Lets the user put the launcher anywhere in the window. */
export function useGrabLauncherDrag({ withRightSidebar }: { withRightSidebar: () => boolean }) {
  const { width, height } = useWindowSize()
  const route = useRoute()
  const foot = () => height.value - (route.meta.fullWidthContent ? composerHeight : 0)
  /** Where the user has put it, if they did. */
  const placed = shallowRef(loadGrabLauncherPosition())
  const position = computed(() =>
    placed.value
      ? clampGrabLauncherPosition(placed.value, width.value, height.value)
      : defaultGrabLauncherPosition(width.value, foot(), withRightSidebar()),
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
