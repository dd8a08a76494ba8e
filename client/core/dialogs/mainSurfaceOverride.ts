import {
  type InjectionKey,
  inject,
  type MaybeRefOrGetter,
  onActivated,
  onDeactivated,
  onScopeDispose,
  provide,
  type ShallowRef,
  shallowRef,
  toValue,
  watch,
} from 'vue'

/** A picture that the visible page puts, blurred, behind the main surface. */
export interface MainSurfaceOverride {
  /** An address, or a ready CSS url value. */
  bgImage: string
  /** A length such as "48px"; a bare number means pixels. */
  bgBlur?: string | number
}

type Holder = ShallowRef<MainSurfaceOverride | null>
const holderKey: InjectionKey<Holder> = Symbol('main surface override')

export function provideMainSurfaceOverride(): Holder {
  const holder: Holder = shallowRef(null)
  provide(holderKey, holder)
  return holder
}

export function useMainSurfaceOverride(source: MaybeRefOrGetter<MainSurfaceOverride | null>): void {
  const holder = inject(holderKey, null)
  if (!holder) throw new Error('useMainSurfaceOverride 需在 MainLayout 内使用')

  let visible = true
  let shown: MainSurfaceOverride | null = null
  const show = () => {
    if (!visible) return
    const override = toValue(source)
    shown = override && { ...override }
    holder.value = shown
  }
  // The next page may have shown its own before this one hears that it left.
  const hide = () => {
    visible = false
    if (holder.value === shown) holder.value = null
  }
  watch(() => toValue(source), show, { immediate: true, deep: true })
  onActivated(() => {
    visible = true
    show()
  })
  onDeactivated(hide)
  onScopeDispose(hide)
}
