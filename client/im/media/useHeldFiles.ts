import { type MaybeRefOrGetter, ref, toValue } from 'vue'

const carriesFiles = ({ dataTransfer }: DragEvent) => Boolean(dataTransfer?.types.includes('Files'))

/** Files held over an element, and dropped on it; the handlers are for that element. */
export function useHeldFiles(
  take: (files: File[], event: DragEvent) => void,
  enabled: MaybeRefOrGetter<boolean> = true,
) {
  const active = ref(false)

  function onDragOver(event: DragEvent): void {
    if (!toValue(enabled) || !carriesFiles(event)) return
    event.preventDefault()
    active.value = true
  }

  function onDragLeave({ currentTarget, relatedTarget }: DragEvent): void {
    const isInside = (currentTarget as Element).contains(relatedTarget as Node | null)
    if (!isInside) active.value = false
  }

  function onDrop(event: DragEvent): void {
    active.value = false
    if (!toValue(enabled) || !carriesFiles(event)) return
    event.preventDefault()
    take([...(event.dataTransfer?.files ?? [])], event)
  }

  return { active, onDragOver, onDragLeave, onDrop }
}
