import type { Person } from '@/client/core/identity/person'

/** A picture of the local platform, such as "scene/cloud-club". */
export const picture = (name: string): string => `/images/${name}.svg`

const person = (name: string, avatar: string, memberLevel?: number): Person => ({
  name,
  avatar: picture(`avatar/${avatar}`),
  memberLevel,
})

export const bean = {
  ...person('糖豆不甜', 'bean', 38),
  avatarFrameStatic: picture('frame/frame-starlight'),
}
export const owl = person('夜航船长', 'owl', 61)
export const north = person('北野', 'north', 27)
export const mia = person('小满', 'mia', 18)
/** With as long a name as one can have. */
export const wind = person('晚风和一整个夏天的橘子汽水都一起送给你呀好不好', 'wind', 5)
