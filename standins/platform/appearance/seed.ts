import type { World } from '../world'
import type { CatalogueItem } from './records'

const frames: [id: string, name: string, price: number][] = [
  ['frame-aurora', '极光之环', 680],
  ['frame-starlight', '星河漫游', 880],
  ['frame-sakura', '落樱', 520],
  ['frame-crown', '鎏金王冠', 1880],
  ['frame-ocean', '深海回声', 680],
]

const bubbles: [id: string, name: string, textColor: string, price: number][] = [
  ['bubble-mint', '薄荷苏打', '#0B4A42', 320],
  ['bubble-dusk', '日落大道', '#FFFFFF', 320],
]

const entrances: [id: string, name: string, price: number][] = [
  ['entrance-moon', '月下来客', 880],
  ['entrance-galaxy', '星河引路', 1280],
  ['entrance-sakura', '落樱成诗', 880],
]

const vehicles: [id: string, name: string, price: number][] = [
  ['vehicle-whale', '云上鲸', 1880],
  ['vehicle-saucer', '星际飞碟', 2680],
  ['vehicle-car', '晚风敞篷', 1280],
]

export function addCatalogue(world: World) {
  const picture = (path: string, type = 'svg') => `${world.origin}/images/${path}.${type}`
  const item = (
    kind: CatalogueItem['kind'],
    place: number,
    [catalog_id, name, price]: [string, string, number],
  ): CatalogueItem => ({
    catalog_id,
    name,
    kind,
    category_id: kind === 'avatarFrame' ? 1 : 2,
    tags: ['热门'],
    purchase_desc: '购买后可在背包中佩戴',
    preview_url: picture(`frame/${catalog_id}`),
    preview_anim_url: '',
    package_url: '',
    icon_url: picture(`frame/${catalog_id}`),
    version: '1',
    min_client_version: '1.0.0',
    sort_order: place,
    access: { type: 'purchase', price, currency: 'diamond', min_level: 0 },
  })

  const effect =
    (kind: 'entranceEffect' | 'vehicle') => (one: (typeof entrances)[0], place: number) => {
      const file = (type: string) => `${world.origin}/effects/${one[0]}.${type}`
      return {
        ...item(kind, place, one),
        preview_url: file('png'),
        preview_anim_url: file('webp'),
        package_url: file('svga'),
        icon_url: file('png'),
      }
    }

  world.catalogue = [
    ...frames.map((frame, place) => item('avatarFrame', place, frame)),
    ...bubbles.map(([id, name, text_color, price], place) => ({
      ...item('chatBubble', place, [id, name, price]),
      preview_url: picture(`bubble/${id}-left`, 'png'),
      icon_url: picture(`bubble/${id}-left`, 'png'),
      package_assets: {
        left: picture(`bubble/${id}-left`, 'png'),
        right: picture(`bubble/${id}-right`, 'png'),
        text_color,
      },
    })),
    ...entrances.map(effect('entranceEffect')),
    ...vehicles.map(effect('vehicle')),
  ]

  // Whoever wears a frame also comes in with style.
  for (const [uid, { equipped }] of world.accounts) {
    if (!equipped.avatar_frame_id) continue
    equipped.entrance_effect_id = entrances[uid % entrances.length]?.[0] ?? ''
    equipped.vehicle_id = vehicles[uid % vehicles.length]?.[0] ?? ''
  }
}
