import type { World } from '../world'

export const initialQrCodes = () => ({
  /** The page behind the QR code that a client was given last. */
  lastQrCode: '',
})

/** An address to be drawn as a QR code. "/pages/phone" opens the last one, as a phone's camera would. */
export function qrCodeOf(world: World, page: string) {
  world.lastQrCode = `${world.origin}/pages/${page}`
  return world.lastQrCode
}
