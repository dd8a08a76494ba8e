import type { LocationQuery, LocationQueryRaw } from 'vue-router'
import { readNumber, trimmedText } from '@/client/core/api/readers'

const directions = ['asc', 'desc'] as const
type Direction = (typeof directions)[number]

/** What a club's talents are narrowed to; a field that is absent doesn't count. */
export interface TalentFilters {
  /** 1 male, 2 female. */
  gender?: number
  /** 0 offline, 1 online, 2 in a game. */
  status?: number
  priceSort?: Direction
  goodRateSort?: Direction
  keywords?: string
  gameCategoryIds?: number[]
}

const talentQueryKeys = {
  categoryId: 'talent_category',
  gender: 'talent_gender',
  status: 'talent_status',
  priceSort: 'talent_price_sort',
  goodRateSort: 'talent_good_rate_sort',
  keywords: 'talent_keywords',
  gameCategoryIds: 'talent_game_categories',
} as const

export interface TalentChoice {
  /** Without one talents of all kinds count. */
  categoryId?: number
  filters: TalentFilters
}

/** What the address says; whatever it can't mean is left out. */
export function parseTalentFilterQuery(query: LocationQuery): TalentChoice {
  const textOf = (name: keyof typeof talentQueryKeys) =>
    trimmedText([query[talentQueryKeys[name]]].flat()[0])
  const oneOf = <Value>(values: readonly Value[], value: unknown) =>
    values.find((allowed) => allowed === value)

  const filters: TalentFilters = {
    gender: oneOf([1, 2], readNumber(textOf('gender'))),
    status: oneOf([0, 1, 2], readNumber(textOf('status'))),
    priceSort: oneOf(directions, textOf('priceSort')),
    goodRateSort: oneOf(directions, textOf('goodRateSort')),
    keywords: textOf('keywords') || undefined,
    gameCategoryIds: presentList(idsIn(textOf('gameCategoryIds').split(','))),
  }
  return { categoryId: idsIn([textOf('categoryId')])[0], filters }
}

const idsIn = (texts: string[]) => {
  const ids = texts.map((text) => readNumber(text) ?? 0)
  return [...new Set(ids)].filter((id) => Number.isInteger(id) && id > 0)
}

export const presentList = <Item>(list: Item[]): Item[] | undefined =>
  list.length > 0 ? list : undefined

/** The same address with another choice of talents. */
export function buildTalentFilterQuery(
  query: LocationQueryRaw,
  categoryId: number | undefined,
  { keywords, gameCategoryIds, ...filters }: TalentFilters,
): LocationQueryRaw {
  const texts = { keywords: keywords?.trim(), gameCategoryIds: gameCategoryIds?.join(',') }
  const values: Record<string, unknown> = { categoryId, ...filters, ...texts }
  const next = { ...query }
  for (const [name, key] of Object.entries(talentQueryKeys)) {
    const text = String(values[name] ?? '')
    if (text) next[key] = text
    else delete next[key]
  }
  return next
}
