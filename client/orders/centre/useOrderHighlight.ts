import { useTimeoutFn } from '@vueuse/core'
import { nextTick, watch } from 'vue'
import { onBeforeRouteLeave, useRoute, useRouter } from 'vue-router'
import { clearOrderNoQuery } from '@/client/core/router/orderCenter'
import type { useOrderCentreList } from './useOrderCentreList'

type OrderCentreList = ReturnType<typeof useOrderCentreList>

/** Finds the order that the address asks for, page by page, and scrolls to it. */
export function useOrderHighlight(
  orderNo: () => string,
  {
    orderList,
    loading,
    noMore,
    loadPage,
  }: Pick<OrderCentreList, 'orderList' | 'loading' | 'noMore' | 'loadPage'>,
  /** Scrolls to an order that is listed. */
  scrollTo: (orderNo: string) => void,
): void {
  const route = useRoute()
  const router = useRouter()
  let isDone = false

  const forget = () => clearOrderNoQuery(router, route.query, route.path)
  const shown = useTimeoutFn(forget, 1200, { immediate: false })

  async function seek(): Promise<void> {
    const wanted = orderNo()
    if (!wanted || loading.value || isDone) return
    const isListed = orderList.value.some((row) => row.orderNo === wanted)
    if (!isListed && !noMore.value) return loadPage()
    isDone = true
    if (!isListed) return forget()
    await nextTick()
    scrollTo(wanted)
    shown.start()
  }

  // The address changing now would end the navigation that has begun.
  onBeforeRouteLeave(() => {
    isDone = true
    shown.stop()
  })
  watch(orderNo, () => {
    isDone = false
    shown.stop()
  })
  watch([orderNo, orderList, loading, noMore], seek, { immediate: true })
}
