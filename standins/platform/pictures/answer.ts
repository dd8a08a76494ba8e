import { type Exchange, send } from '../http'
import { bubble, frame } from './appearance'
import { avatar } from './avatar'
import { level, title, vip } from './badges'
import { emblem, flag, gift } from './emblems'
import { price } from './prices'
import { card, scene } from './scenes'

const drawers: Record<string, (name: string) => string> = {
  avatar,
  bubble,
  card,
  emblem,
  flag,
  frame,
  gift,
  level,
  price,
  scene,
  title,
  vip,
}

/** Pictures are drawn from their address, "KIND/NAME.svg" or ".png". */
export async function answerPicture({ response, rest }: Exchange) {
  const [, kind = '', name = '', type] = /^(\w+)\/([\w-]+)\.(svg|png)$/.exec(rest) ?? []
  const picture = drawers[kind]?.(name)
  response.setHeader('cache-control', 'max-age=3600')
  if (!picture) send(response, 404, 'text/plain', '')
  else if (type === 'svg') send(response, 200, 'image/svg+xml', picture)
  else send(response, 200, 'image/png', await toPng(picture))
}

async function toPng(picture: string) {
  const { Resvg } = await import('@resvg/resvg-js')
  return new Resvg(picture, { font: { loadSystemFonts: false } }).render().asPng()
}
