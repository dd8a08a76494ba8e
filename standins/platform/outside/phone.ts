import type { World } from '../world'

export const initialPhone = () => ({
  /** What "/pages/phone" shows: the last SMS, or the page behind the last QR code. */
  lastOnPhone: '',
})

/** The address of a page for the phone, which a client may draw as a QR code. */
export function showOnPhone(world: World, page: string) {
  world.lastOnPhone = `${world.origin}/pages/${page}`
  return world.lastOnPhone
}
