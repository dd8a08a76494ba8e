import { z } from 'zod'
import { digits, fitting, words } from '@/client/core/api/checkedRows'
import { type Paging, toList } from '@/client/core/api/lists'
import { type RawRecord, readNumber, textsOf } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

const text = words.optional()
const number = digits.optional()
const person = z.object({ uid: number, nickname: text, avatar: text }).optional()
const feedRow = z.object({
  id: number,
  type: number,
  created_at: text,
  content: z
    .object({
      sender: person,
      receiver: person,
      user: person,
      gift: z.object({ name: text, icon: text }).optional(),
      quantity: number,
      total_value: number,
      old_vip: z.object({ id: number }).optional(),
      new_vip: z.object({ id: number, name: text, icon: text }).optional(),
    })
    .optional(),
})

const readFeedRow = fitting(feedRow)

const toFeedPerson = (sent: z.output<typeof person>) => ({
  uid: readNumber(sent?.uid),
  ...textsOf(sent ?? {}, 'nickname', 'avatar'),
})
const countOf = (sent: z.output<typeof number>) => (sent && sent > 0 ? sent : 1)

export type HomeFeedItem = NonNullable<ReturnType<typeof parseHomeFeedItem>>

/** Somebody's gift (type 1) or rise to a VIP level (type 2); nothing where the people are missing. */
export function parseHomeFeedItem(row: RawRecord) {
  const { id, type, created_at, content } = readFeedRow(row) ?? {}
  if (!id) return
  const common = { id, createdAt: created_at ?? '' }
  if (type === 1) {
    const sender = toFeedPerson(content?.sender)
    const receiver = toFeedPerson(content?.receiver)
    if (!sender.nickname || !receiver.nickname) return
    return {
      ...common,
      type,
      sender,
      receiver,
      gift: textsOf(content?.gift ?? {}, 'name', 'icon'),
      quantity: countOf(content?.quantity),
      totalValue: countOf(content?.total_value),
    } as const
  }
  const user = toFeedPerson(content?.user)
  if (type !== 2 || !user.nickname) return
  const { old_vip, new_vip } = content ?? {}
  return {
    ...common,
    type,
    user,
    oldVipId: readNumber(old_vip?.id),
    newVip: { id: readNumber(new_vip?.id), ...textsOf(new_vip ?? {}, 'name', 'icon') },
  } as const
}

/** The platform's latest broadcasts, newest first. */
export const getHomeFeed = (
  query: { type?: HomeFeedItem['type'] } & Paging,
  options?: RequestOptions,
) =>
  request.get('/home/feed', { ...options, params: query }).then(toList(parseHomeFeedItem, 'kept'))

export const truncateName = (name: string, most = 20): string =>
  name.length > most ? `${name.slice(0, most)}…` : name
