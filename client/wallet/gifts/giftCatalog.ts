import type { RequestOptions } from '@/client/core/http/request'
import { singleFlight } from '@/client/core/session/singleFlight'
import { getGiftCatalog } from './giftApi'
import type { GiftCatalogItem } from './records'

/** A gift that isn't known may be new, or made up: it is looked for only so often. */
const pauseMs = 30_000
/** After a read that failed: a busy room has many gifts a second, and many listeners. */
const retryAfterMs = 3000

let gifts: ReadonlyMap<number, GiftCatalogItem> = new Map()
let nextRead = 0

/** All gifts on offer, which `findGift` then knows. */
export const readGiftCatalog = singleFlight(async (options?: RequestOptions) => {
  nextRead = performance.now() + retryAfterMs
  const read = new Map<number, GiftCatalogItem>()
  // The server may give shorter pages than asked for: the last one is the first without news.
  for (let page = 1, known = -1; read.size > known; page++) {
    known = read.size
    const items = await getGiftCatalog({ category_id: 0, page, size: 100 }, options)
    for (const gift of items) read.set(gift.gift_catalog_id, gift)
  }
  gifts = read
  nextRead = performance.now() + pauseMs
  return [...read.values()]
})

/** The gift as it is on offer. Never fails. */
export async function findGift(id: unknown): Promise<GiftCatalogItem | undefined> {
  const find = () => gifts.get(Number(id))
  if (find()) return find()
  if (performance.now() >= nextRead) void readGiftCatalog({ silent: true }).catch(() => {})
  await readGiftCatalog.settled()
  return find()
}
