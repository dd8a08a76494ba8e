import { useEventListener } from '@vueuse/core'
import { computed, onMounted, type Ref, shallowRef } from 'vue'
import { createLogger } from '@/client/core/log/logger'
import { type Position, placeWithin } from '@/client/core/storage/storedPosition'
import { useDrag } from '@/client/core/ui/useDrag'
import { loadRequestCardPosition, saveRequestCardPosition } from './requestCardPosition'

const logger = createLogger('全局需求卡片')

/** Lets the user put the card anywhere in the main window's content area. */
export function useRequestCardDrag(card: Readonly<Ref<HTMLElement | null>>) {
  /** Until the user has chosen one the card stands at its usual place. */
  const position = shallowRef<Position>()

  function place(wanted: Position | null | undefined): void {
    if (!wanted || !card.value) return
    const { offsetParent: area, offsetWidth: width, offsetHeight: height } = card.value
    position.value = placeWithin(
      wanted,
      { width: area?.clientWidth ?? innerWidth, height: area?.clientHeight ?? innerHeight },
      { width, height },
    )
  }
  onMounted(() => place(loadRequestCardPosition()))
  useEventListener('resize', () => place(position.value))

  const drag = useDrag({
    position() {
      const { offsetLeft: x, offsetTop: y } = card.value ?? {}
      return x === undefined || y === undefined ? undefined : { x, y }
    },
    moveTo: place,
    onDropped() {
      if (!position.value) return
      saveRequestCardPosition(position.value)
      logger.debug('需求卡片位置已保存', { ...position.value })
    },
  })

  return {
    ...drag,
    cardStyle: computed(
      () => position.value && { left: `${position.value.x}px`, top: `${position.value.y}px` },
    ),
  }
}
