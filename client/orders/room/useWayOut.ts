import type { Ref } from 'vue'
import { useRouter } from 'vue-router'
import type { OrderRoles } from './orderRoles'

/** Where the user goes from the order's room: to the order, or as a guest back to where they were. */
export function useWayOut(orderNo: Readonly<Ref<string>>, roles: Readonly<Ref<OrderRoles>>) {
  const router = useRouter()
  const { back } = router.options.history.state
  const isRoom = (path: string) => path.startsWith('/order-rooms/')
  const earlier = typeof back === 'string' && !isRoom(back) ? back : '/'

  return async function goOut(): Promise<void> {
    const { isAudience, listKind } = roles.value
    if (!isAudience) {
      const query = { tab: listKind, orderNo: orderNo.value || undefined }
      await router.replace({ name: 'orders', query })
    } else if (isRoom(router.currentRoute.value.path)) {
      await router.replace(earlier)
    }
  }
}
