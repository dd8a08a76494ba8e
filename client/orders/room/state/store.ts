import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import type { OrderEndConfirmation, OrderNegotiation, OrderRenewEvent } from './eventRecords'

/** What the order rooms' events have told; the main window holds one such room at a time. */
export const useOrderRoomStore = defineStore('orderRoom', () => ({
  /** At most one for each order, member and role. */
  orderEndConfirmations: shallowRef<readonly OrderEndConfirmation[]>([]),
  /** Somebody wants to end the service, and it wasn't renewed since: the user is told until they know. */
  isOrderEndTold: ref(false),
  /** A talent offers a part of the money back, and the buyer hasn't answered. */
  currentOrderNegotiation: shallowRef<OrderNegotiation | null>(null),
  /** Put off by the buyer: it stays away until they are back in the room. */
  snoozedNegotiationId: ref(0),
  /** The one that the user has offered last, as the server told the room. */
  ownNegotiationId: ref(0),
  /** The one that the buyer answered last. */
  answeredNegotiationId: ref(0),
  latestOrderRenewal: shallowRef<OrderRenewEvent | null>(null),
}))
