interface ShopCategory {
  category_id: number
  kind: string
  name: string
  sort_order: number
}

export const initialShop = () => ({
  shopCategories: [] as ShopCategory[],
  /** Answers to purchases by their key: a repeated one costs nothing. */
  purchases: new Map<string, object>(),
})
