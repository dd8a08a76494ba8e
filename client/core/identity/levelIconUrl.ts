import { buildSettings } from '@/shared/buildSettings'

/** Developers all wear the same honour level. */
const DEVELOPER_LEVEL = 75

export const shownLevel = (level: unknown, isDeveloper = false): number =>
  isDeveloper ? DEVELOPER_LEVEL : Number(level) || 0

/** The honour-level picture; none for a level that isn't above 0. */
export function levelIconUrl(
  level: unknown,
  isDeveloper = false,
  size: 'Small' | 'Big' = 'Small',
): string | undefined {
  const shown = shownLevel(level, isDeveloper)
  return shown > 0 && Number.isFinite(shown)
    ? `${buildSettings.imageBase}/level/${size}_${shown}.png`
    : undefined
}
