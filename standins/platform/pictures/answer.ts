/*
 * Draws the requested picture as SVG text and sends it in the form its address asks for. The kind
 * picks a drawer, the drawer turns the name into SVG, and that text is then sent as it is or
 * rasterised to PNG or WebP. No picture is kept, so a repeated request draws it anew.
 */
import { type Exchange, send } from '../http'
import { bubble, frame } from './appearance'
import { avatar } from './avatar'
import { level, title, vip } from './badges'
import { banner, tile } from './banners'
import { emblem, flag, gift } from './emblems'
import { selfOrderLauncher } from './launchers'
import { price } from './prices'
import { card, scene } from './scenes'
import { twemoji } from './twemoji'

const drawers: Record<string, (name: string) => string> = {
  avatar,
  banner,
  bubble,
  card,
  emblem,
  flag,
  frame,
  gift,
  level,
  price,
  scene,
  tile,
  title,
  twemoji,
  vip,
}

/**
 * Pictures are drawn from their address, "KIND/NAME.svg", ".png" or ".webp". As in the real store, a
 * photo (".webp") comes smaller in the preview style.
 */
export async function answerPicture({ response, url, rest }: Exchange) {
  // A path that does not match leaves kind empty, so no drawer is found. The launcher's path below
  // has too many slashes to match, so it must be answered before the 404.
  const [, kind = '', name = '', type] = /^(\w+)\/([\w-]+)\.(svg|png|webp)$/.exec(rest) ?? []
  const picture = drawers[kind]?.(name)
  response.setHeader('cache-control', 'max-age=3600')
  if (rest === 'client/pc/images/self-order.png') {
    return send(response, 200, 'image/svg+xml', selfOrderLauncher())
  }
  // Banner and tile return an empty string for a name they do not know, which ends here as a 404.
  if (!picture) send(response, 404, 'text/plain', '')
  else if (type === 'svg') send(response, 200, 'image/svg+xml', picture)
  else if (type === 'png') send(response, 200, 'image/png', await toPng(picture))
  else {
    const isPreview = url.searchParams.get('x-oss-process') === 'style/preview'
    send(response, 200, 'image/webp', await toPhoto(picture, isPreview ? 480 : 960))
  }
}

async function toPng(picture: string) {
  const { Resvg } = await import('@resvg/resvg-js')
  return new Resvg(picture, { font: { loadSystemFonts: false } }).render().asPng()
}

async function toPhoto(picture: string, width: number) {
  // With only a width given, sharp keeps the proportions: a 1400 by 200 banner becomes 480 by
  // about 69.
  const { default: sharp } = await import('sharp')
  return sharp(Buffer.from(picture)).resize(width).webp({ quality: 85 }).toBuffer()
}
