import { splitTags } from '@/client/core/api/splitTags'

const states = {
  0: { name: '离线', colour: 'bg-white/60' },
  1: { name: '在线', colour: 'bg-online' },
  2: { name: '游戏中', colour: 'bg-away' },
}

/** Whoever isn't online or in a game is offline. */
export const talentState = (status?: number) => states[status === 1 || status === 2 ? status : 0]

/** Up to three games have their place on a card; of more the first two. */
export function gamesOnCard(names: string) {
  const all = splitTags(names, /[、,，|]/)
  const shown = all.length > 3 ? all.slice(0, 2) : all
  return { all, shown, more: all.length - shown.length }
}
