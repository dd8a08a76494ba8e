import { levelIconUrl } from '@/client/core/identity/levelIconUrl'
import type { Logger } from '@/shared/log/logRecord'
import type { EntranceEffectItem } from './effectQueue'
import { buildSvgaTextLayer, detectSvgaDynamicLayers } from './svgaDynamicLayers'
import type { SvgaPlayer } from './svgaPlayer'

const welcomeStyle = { font: '500 20px sans-serif', strokeColor: 'rgba(0,0,0,0.3)' }

/** Shows the member in the places that an entrance keeps for that. */
export function applyEntranceDynamicLayers(
  player: SvgaPlayer,
  item: EntranceEffectItem,
  logger: Logger,
): void {
  const { sprites, images } = player.movie
  // Those with a picture first: a drawn shape may have a similar name.
  const hasPicture = (key: string) => Number(images.has(key))
  const keys = [...new Set(sprites.map(({ imageKey }) => imageKey))].toSorted(
    (one, other) => hasPicture(other) - hasPicture(one),
  )
  const places = detectSvgaDynamicLayers(keys, sprites)
  logger.info('SVGA 可替换图层', { url: item.url, kind: item.kind, keys, ...places })

  if (places.nickname && item.nickname) {
    player.replaceByText(buildSvgaTextLayer(places.nickname, item.nickname))
  }
  if (places.enterText) {
    const welcome = item.vehicleName ? `驾驶${item.vehicleName}进入房间` : '进入房间'
    player.replaceByText(buildSvgaTextLayer(places.enterText, welcome, welcomeStyle))
  }
  void showPicture(places.avatar, '头像', 'cover', () => item.avatarUrl)
  // Nobody wears the level that the file was drawn with.
  if (places.levelIcon) player.replaceByImage(places.levelIcon)
  void showPicture(places.levelIcon, '等级图标', 'contain', () =>
    levelIconUrl(item.memberLevel, item.isDev),
  )

  async function showPicture(
    place: string | undefined,
    name: string,
    fit: 'cover' | 'contain',
    address: () => string | undefined,
  ): Promise<void> {
    const url = address()
    if (!place || !url) return
    try {
      const image = await loadImage(url).catch(() => loadImage(url))
      // The member may look different by now.
      if (address() === url) player.replaceByImage(place, image, fit)
    } catch (error) {
      logger.warn(`SVGA ${name}写入失败，继续播原动画`, { url, error: String(error) })
    }
  }
}

async function loadImage(url: string): Promise<HTMLImageElement> {
  const image = new Image()
  image.src = url
  await image.decode()
  return image
}
