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

export const initialCatalogue = () => ({ catalogue: [] as CatalogueItem[] })

interface OwnedItem {
  instance_id: string
  catalog_id: string
  acquired_at: string
  /** A day; empty: the item stays for ever. */
  expire_at: string
}

/** Part of an account: what the user has to wear, and wears. */
export const initialAppearance = () => ({
  inventory: [] as OwnedItem[],
  equipped: {
    skin_id: 'system',
    avatar_frame_id: '',
    title_id: '',
    chat_bubble_id: '',
    entrance_effect_id: '',
    nickname_effect_id: '',
    vehicle_id: '',
  },
})
