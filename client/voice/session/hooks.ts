/** Follows a room while it floats; neither does anything while it follows none. */
interface FloatingKeeper {
  stop: () => void
  /** Reads the seats anew when those in the session have become doubtful. */
  refresh: () => void
}

const noKeeper: FloatingKeeper = { stop() {}, refresh() {} }

/**
 * What the session calls of those who build on it. They put themselves in here, so that it needs to
 * import none of them.
 */
export const sessionHooks = {
  voiceRoomKeeper: noKeeper,
  orderRoomKeeper: noKeeper,
  /** Talents are offered no requests while they sit in an order room. */
  talentHall: { async pause() {}, async resume() {} },
}
