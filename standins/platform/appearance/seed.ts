/*
 * Fills the catalogue from the tables below, then dresses the accounts. The helpers in
 * addCatalogue turn a short row into a full item, each kind laying its own pictures over the
 * common defaults. Accounts must already exist, with their avatar frames on, when addCatalogue
 * runs: the frame decides who also gets an entrance effect, a vehicle and a backpack.
 */
import type { World } from '../world'
import type { CatalogueItem } from './records'
import { addToInventory, slots } from './rules'

/**
 * The category here replaces the one that kindOf gives to avatar frames, so frame-sakura ends up
 * in 2, not 1.
 */
type Frame = [id: string, name: string, price: number, category: number]

const frames: Frame[] = [
  ['frame-aurora', '极光之环', 680, 1],
  ['frame-starlight', '星河漫游', 880, 1],
  ['frame-sakura', '落樱', 520, 2],
  ['frame-crown', '鎏金王冠', 1880, 1],
  ['frame-ocean', '深海回声', 680, 2],
]

/** Nobody wears these from the start: what always moves would keep every page busy. */
const movingFrames: Frame[] = [
  ['frame-nebula', '星云深处', 980, 1],
  ['frame-maple', '枫林晚', 520, 2],
  ['frame-comet', '彗星来信', 780, 1],
  ['frame-candy', '糖果屋', 380, 3],
  ['frame-lotus', '荷塘月色', 520, 2],
  ['frame-cat', '猫爪印', 420, 3],
  ['frame-eclipse', '月食', 880, 1],
  ['frame-snow', '初雪', 520, 2],
  ['frame-duck', '加油鸭', 360, 3],
  ['frame-thunder', '雷霆万钧', 1280, 1],
  ['frame-tide', '潮汐', 580, 2],
  ['frame-cake', '生日快乐', 320, 3],
  ['frame-oath', '守护誓约', 1520, 1],
]

const bubbles: [id: string, name: string, textColor: string, price: number][] = [
  ['bubble-mint', '薄荷苏打', '#0B4A42', 320],
  ['bubble-dusk', '日落大道', '#FFFFFF', 320],
  ['bubble-peach', '蜜桃乌龙', '#6B2436', 320],
  ['bubble-grape', '葡萄冰沙', '#FFFFFF', 320],
  ['bubble-lemon', '柠檬气泡水', '#5A4700', 280],
  ['bubble-cocoa', '热可可', '#FFFFFF', 280],
  ['bubble-salt', '海盐芝士', '#123D5C', 360],
  ['bubble-night', '不眠夜空', '#FFFFFF', 420],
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

/**
 * Spread into each item by kind. The category of avatarFrame is just a default that frame
 * overwrites.
 */
const kindOf = {
  avatarFrame: { category_id: 1, purchase_desc: '' },
  chatBubble: { category_id: 4, purchase_desc: '换掉聊天里的气泡' },
  entranceEffect: { category_id: 5, purchase_desc: '进房时登场' },
  vehicle: { category_id: 6, purchase_desc: '进房时驶过' },
}

/** What is in a backpack besides the things that are worn. */
const backpack: [id: string, days: number][] = [
  ['vehicle-car', 44],
  ['entrance-galaxy', -12],
  ['bubble-dusk', 0],
  ['frame-sakura', 30],
  ['frame-ocean', -32],
]

export function addCatalogue(world: World) {
  const picture = (path: string, type = 'svg') => `${world.origin}/images/${path}.${type}`
  // Place becomes sort_order. It is the index within one table, so counting starts again at 0 for
  // the next table.
  const item = (
    kind: CatalogueItem['kind'],
    place: number,
    [catalog_id, name, price]: [string, string, number],
  ): CatalogueItem => ({
    catalog_id,
    name,
    kind,
    tags: ['热门'],
    ...kindOf[kind],
    preview_url: picture(`frame/${catalog_id}`),
    preview_anim_url: '',
    package_url: '',
    icon_url: picture(`frame/${catalog_id}`),
    version: '1',
    min_client_version: '1.0.0',
    sort_order: place,
    access: { type: 'purchase', price, currency: 'diamond', min_level: 0 },
  })

  // The category must come after the spread, or the default of the kind would win.
  const frame = ([id, name, price, category_id]: Frame, place: number) => ({
    ...item('avatarFrame', place, [id, name, price]),
    category_id,
  })

  // Takes the kind first and returns the function that map calls with row and index. Both kinds
  // share it because their rows have the same shape.
  const effect =
    (kind: 'entranceEffect' | 'vehicle') => (one: (typeof entrances)[0], place: number) => {
      // One id names three files: png for the still picture and icon, webp for the moving preview,
      // svga for the package.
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
    ...frames.map(frame),
    ...movingFrames.map((one, place) => ({
      ...frame(one, place),
      preview_anim_url: picture(`frame/${one[0]}-turning`),
    })),
    ...bubbles.map(([id, name, text_color, price], place) => ({
      ...item('chatBubble', place, [id, name, price]),
      preview_url: picture(`bubble/${id}`),
      icon_url: picture(`bubble/${id}`),
      package_assets: {
        left: picture(`bubble/${id}-left`, 'png'),
        right: picture(`bubble/${id}-right`, 'png'),
        text_color,
      },
    })),
    ...entrances.map(effect('entranceEffect')),
    ...vehicles.map(effect('vehicle')),
    // What clients must bear: one without any picture, and one whose picture is lost.
    {
      ...item('vehicle', 90, ['vehicle-secret', '神秘座驾', 1680]),
      preview_url: '',
      package_url: `${world.origin}/effects/vehicle-whale.svga`,
      icon_url: '',
    },
    {
      ...item('avatarFrame', 91, ['frame-lost', '失落之环', 280]),
      preview_url: picture('frame/frame-lost', 'gif'),
    },
  ]

  // Whoever wears a frame also comes in with style.
  for (const [uid, account] of world.accounts) {
    const { equipped } = account
    // Accounts without a frame keep an empty backpack, as far as this function goes.
    if (!equipped.avatar_frame_id) continue
    // Spreads the effects evenly by uid: 10004 % 3 is 2, which gives entrance-sakura, and
    // vehicle-car from the other table.
    equipped.entrance_effect_id = entrances[uid % entrances.length]?.[0] ?? ''
    equipped.vehicle_id = vehicles[uid % vehicles.length]?.[0] ?? ''
    // An empty slot turns into an empty array, which flatMap drops, so just the ids of worn things
    // remain.
    const worn = Object.values(slots).flatMap((slot) => equipped[slot] || [])
    // Later entries win in a Map, so a worn thing replaces its backpack row. Whoever wears
    // frame-ocean gets it with 0 days instead of -32; otherwise they would wear something expired.
    // It also keeps each id to one copy.
    const owned = new Map([...backpack, ...worn.map((catalog_id) => [catalog_id, 0] as const)])
    // Days of 0 mean no end, 44 a day ahead, and -12 a day already past, which puts an expired
    // item into the backpack.
    for (const [catalog_id, days] of owned) addToInventory(world, account, catalog_id, days)
  }
}
