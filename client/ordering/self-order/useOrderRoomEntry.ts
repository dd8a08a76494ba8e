/*
 * Brings a customer into the room of an order, either when a five-second countdown ends or on a
 * press. Both go through `enter`, which waits for one shared room lookup and then calls
 * `enterRoom`. The flags it sets on the way decide the words of hint and button.
 */
import { useIntervalFn } from '@vueuse/core'
import { computed, ref } from 'vue'
import { useRoute } from 'vue-router'
import { useEnterOrderRoom } from '@/client/core/dialogs/useEnterOrderRoom'
import { latestOnly } from '@/client/core/http/latestOnly'
import { showToast } from '@/client/core/http/toast'
import { waitForOrderRoomId } from './waitForOrderRoomId'

const countdownSeconds = 5
const roomIsLate = '房间创建中，请稍后在订单列表进入语聊房'

/** Takes the customer to the voice room of a new order, by itself after a short countdown. */
export function useOrderRoomEntry(orderNo: string) {
  const route = useRoute()
  const { enterRoom, entering } = useEnterOrderRoom()
  const latest = latestOnly()

  const secondsLeft = ref(countdownSeconds)
  /** 0 once nobody waits for the room any more. */
  const roomId = ref<number>()
  const waitingForRoom = ref(false)
  const entered = ref(false)
  /** Another voice room has held the customer back. */
  const stayed = ref(false)

  // Asked for once and shared by countdown and presses, so a result of 0 is final for this
  // instance.
  const lookup = waitForOrderRoomId(orderNo)
  void lookup.then((id) => {
    roomId.value = id
  })
  const countdown = useIntervalFn(tick, 1000, { immediate: orderNo.trim() !== '' })

  function tick(): void {
    secondsLeft.value -= 1
    if (secondsLeft.value > 0) return
    countdown.pause()
    void enter()
  }

  async function enter(): Promise<void> {
    // Lets one entry through at a time; a press while the countdown's own entry is waiting is
    // dropped.
    if (entered.value || waitingForRoom.value || !orderNo.trim()) return
    waitingForRoom.value = true
    const found = await latest(lookup)
    // Whoever has gone elsewhere meanwhile isn't called back.
    if (found === undefined) return
    waitingForRoom.value = false
    if (!found) return showToast(roomIsLate, 'info')

    // Set before the wait so that a second press can't enter twice. The countdown may still be
    // running after an early press.
    entered.value = true
    countdown.pause()
    // An unchanged path afterwards means that the customer is still here, and `entered` is taken
    // back so that they can try again.
    const here = route.fullPath
    await enterRoom({ roomId: found, orderNo })
    stayed.value = route.fullPath === here
    entered.value = !stayed.value
  }

  const hint = computed(() => {
    if (roomId.value === undefined) return '正在等待房间创建，准备好后将自动进入'
    if (!roomId.value) return roomIsLate
    if (stayed.value) return '房间已准备好，可随时进入'
    return countdown.isActive.value
      ? `${secondsLeft.value} 秒后自动进入语聊房`
      : '即将自动进入语聊房'
  })
  const buttonText = computed(() => {
    if (entering.value) return '进入中...'
    if (waitingForRoom.value) return '房间准备中...'
    return countdown.isActive.value ? `进入房间 (${secondsLeft.value}s)` : '进入房间'
  })

  return { enter, entering, entered, hint, buttonText }
}
