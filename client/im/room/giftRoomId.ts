import { type InjectionKey, inject, provide } from 'vue'

const giftRoomId: InjectionKey<() => number> = Symbol('gift-room-id')

/** A room's screen says where the gifts are given that people choose below it. */
export const provideGiftRoomId = (roomId: () => number): void => provide(giftRoomId, roomId)

/** Answers 0 outside of rooms. */
export const useGiftRoomId = (): (() => number) => inject(giftRoomId, () => 0)
