/*
 * Fills in the shop's categories and raises the level needed for three items. The catalogue must
 * be filled before, since an item that isn't found is skipped silently. Category ids start at 1
 * because the catalogue call reads 0 as "all".
 */
import type { World } from '../world'

const categories: [kind: string, name: string][] = [
  ['avatarFrame', '星夜系列'],
  ['avatarFrame', '四季限定'],
  ['avatarFrame', '点心铺子'],
  ['chatBubble', '今日饮品'],
  ['entranceEffect', '闪亮登场'],
  ['vehicle', '云上座驾'],
]

/** Some items are for those who have been here for long. */
const leastLevels = { 'frame-crown': 40, 'frame-oath': 30, 'vehicle-saucer': 35 }

export function addShop(world: World) {
  world.shopCategories = categories.map(([kind, name], place) => ({
    category_id: place + 1,
    kind,
    name,
    sort_order: place + 1,
  }))
  for (const [catalog_id, min_level] of Object.entries(leastLevels)) {
    const item = world.catalogue.find((one) => one.catalog_id === catalog_id)
    if (item) item.access.min_level = min_level
  }
}
