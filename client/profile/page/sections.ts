import { Backpack, Gamepad2, Images, ShieldCheck, UserRound, Users } from '@lucide/vue'

/** What the user's own page shows, one at a time. */
export const mineSections = [
  { id: 'basic', label: '基础资料', icon: UserRound },
  { id: 'inventory', label: '我的背包', icon: Backpack },
  { id: 'photos', label: '我的相册', icon: Images },
  { id: 'teammates', label: '我的队友', icon: Users, forTalents: true },
  { id: 'skills', label: '游戏技能', icon: Gamepad2, forTalents: true },
  { id: 'security', label: '账号安全', icon: ShieldCheck },
] as const

export type MineSection = (typeof mineSections)[number]['id']

/** The section that an address names, if it names one. */
export const sectionNamed = (name: unknown): MineSection | undefined =>
  mineSections.find(({ id }) => id === name)?.id
