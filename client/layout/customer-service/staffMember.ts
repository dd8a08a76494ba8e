import { readNumber, readText } from '@/client/core/api/readers'
import type { CustomerServiceAgent } from '@/client/core/api/site'

const offline = { label: '离线', tone: 'neutral' } as const
const online = { label: '在线', tone: 'success' } as const
const inGame = { label: '游戏中', tone: 'warning' } as const

export const staffStatusOf = ({ online_status }: CustomerServiceAgent) =>
  [offline, online, inGame][readNumber(online_status) ?? 0] ?? offline

export const staffNameOf = ({ nickname, work_no }: CustomerServiceAgent, nameless: string) =>
  readText(nickname) ?? (String(work_no ?? '') || nameless)
