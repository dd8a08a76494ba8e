import { numberOf } from '@/client/core/api/readers'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'

/** The image keys of the layers that an entrance animation shows the member in. */
export interface DynamicLayerKeys {
  nickname?: string
  enterText?: string
  avatar?: string
  levelIcon?: string
}

/** A moving part of an animation, as its player tells of it. */
export interface SvgaSprite {
  imageKey?: string
  frames?: readonly { layout?: { width?: number; height?: number } | null }[]
}

const avatarName = /avatar|head|portrait|photo|user_?(img|pic|icon)/i
const nicknameName = /nick|uname|(user|txt|text)_?name|^name$/i

const stripImageExtension = (key: string) => key.replace(/\.(png|jpe?g|webp)$/i, '')

/** Layers are numbered; older animations name them, or can only be judged by their shapes. */
export function detectSvgaDynamicLayers(
  imageKeys: readonly string[],
  sprites: readonly SvgaSprite[],
): DynamicLayerKeys {
  const keys = imageKeys.map((key) => key.trim()).filter(Boolean)
  const found = [numberedLayers(keys), namedLayers(keys)].find((one) => Object.keys(one).length > 0)
  return found ?? shapedLayers(sprites)
}

function numberedLayers(keys: readonly string[]): DynamicLayerKeys {
  const findSvgaImageKey = (number: string) => {
    const ending = new RegExp(`(^|[_./-])0${number}$`)
    return (
      keys.find((key) => [number, `0${number}`].includes(stripImageExtension(key))) ??
      keys.find((key) => ending.test(stripImageExtension(key)))
    )
  }
  return withoutAbsent({
    nickname: findSvgaImageKey('1'),
    enterText: findSvgaImageKey('2'),
    avatar: findSvgaImageKey('3'),
    levelIcon: findSvgaImageKey('4'),
  })
}

function namedLayers(keys: readonly string[]): DynamicLayerKeys {
  const avatar = keys.find((key) => avatarName.test(stripImageExtension(key)))
  const nickname = keys.find((key) => key !== avatar && nicknameName.test(stripImageExtension(key)))
  return withoutAbsent({ avatar, nickname })
}

/** A picture is about square, a name is wide. */
function shapedLayers(sprites: readonly SvgaSprite[]): DynamicLayerKeys {
  const shapes = sprites
    .map(largestSpriteFrame)
    .filter(({ key, width, height }) => key && width > 8 && height > 8)
  const [squarest] = shapes.toSorted(
    (one, other) => Math.abs(one.ratio - 1) - Math.abs(other.ratio - 1) || one.area - other.area,
  )
  const byWidth = shapes.toSorted(
    (one, other) => other.ratio - one.ratio || other.width - one.width,
  )
  const widest = byWidth.find(({ key }) => key !== squarest?.key) ?? byWidth[0]
  return withoutAbsent({
    avatar: squarest && squarest.ratio <= 1.45 ? squarest.key : undefined,
    nickname: widest && widest.ratio >= 1.6 ? widest.key : undefined,
  })
}

function largestSpriteFrame({ imageKey, frames = [] }: SvgaSprite) {
  const [largest] = frames
    .map(({ layout }) => {
      const width = numberOf(layout?.width)
      const height = numberOf(layout?.height)
      return { width, height, area: width * height, ratio: width / height }
    })
    .toSorted((one, other) => other.area - one.area)
  return { key: imageKey?.trim(), ...(largest ?? { width: 0, height: 0, area: 0, ratio: 0 }) }
}

export type SvgaTextLayer = ReturnType<typeof buildSvgaTextLayer>
/** Lies in the place of a picture. It's aligned left with the flag 1, centred with 4. */
export const buildSvgaTextLayer = (
  imageKey: string,
  text: string,
  { alignFlag = 1, font = '600 22px sans-serif', strokeColor = 'rgba(0,0,0,0.55)' } = {},
) => ({ imageKey, text, alignFlag, font, textColor: '#ffffff', strokeColor })
