import { readNumber, rowsOf, trimmedText } from '@/client/core/api/readers'

/** How many companions an order asks for: a type's id is their number. */
const companionTypeNames = [
  ...['单陪', '双陪', '三陪', '四陪', '五陪'],
  ...['六陪', '七陪', '八陪', '九陪', '十陪'],
]
export const companionTypeIds = companionTypeNames.map((_, index) => index + 1)

export interface CompanionOption {
  id: number
  name: string
  count: number
}

export const normalizeCompanionType = (value: unknown): number | undefined =>
  companionTypeIds.find((id) => id === readNumber(value))

/** What is no companion type reads as the first. */
export const companionTypeName = (value: unknown): string =>
  companionTypeNames[(normalizeCompanionType(value) ?? 0) - 1] ?? '单陪'

export const companionOption = (id: number): CompanionOption => ({
  id,
  name: companionTypeName(id),
  count: id,
})

/** The companion types that a service names itself; empty when it leaves them open. */
export const toCompanionOptions = (companion: unknown): CompanionOption[] =>
  rowsOf(companion, (entry) => {
    const id = normalizeCompanionType(entry.id)
    if (!id) return
    const name = trimmedText(entry.name) || companionTypeName(id)
    return { id, name, count: normalizeCompanionType(entry.count) ?? id }
  })
