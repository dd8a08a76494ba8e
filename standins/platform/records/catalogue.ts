/**
 * Describes what the shop offers: dress-up items with their files and terms of access, and gifts
 * sorted into categories. A gift points to its category by category_id, and sort_order carries the
 * place of an item or a category among the others.
 */
export interface CatalogueItem {
  catalog_id: string
  name: string
  kind: 'avatarFrame' | 'chatBubble' | 'entranceEffect' | 'vehicle'
  category_id: number
  tags: string[]
  purchase_desc: string
  preview_url: string
  preview_anim_url: string
  package_url: string
  package_assets?: { left: string; right: string; text_color: string }
  icon_url: string
  version: string
  min_client_version: string
  sort_order: number
  access: { type: string; price: number; currency: string; min_level: number }
}

export interface GiftCategory {
  category_id: number
  name: string
  icon: string
  sort_order: number
}

export interface Gift {
  gift_catalog_id: number
  category_id: number
  name: string
  icon: string
  gif_url: string
  anim_url: string
  /** 1 normal, 2 shown in the channel, 3 over the whole screen. */
  play_mode: number
  price: number
}
