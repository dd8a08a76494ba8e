import { expect, test, vi } from 'vitest'
import { readBackwards } from './serverHistory'

const size = 10
const rows = Array.from({ length: 45 }, (_, place) => 45 - place)
const come = Array.from({ length: 200 }, (_, place) => 245 - place)

test.each([
  ['nothing changes', rows],
  ['three of the newest are taken back', rows.filter((row) => ![45, 44, 41].includes(row))],
  ['more than a page is taken back', rows.filter((row) => row < 29 || row > 43)],
  ['some of all pages are taken back', rows.filter((row) => row % 11)],
  ['twenty pages come', [...come, ...rows]],
  ['some come and others go', [...come.slice(-7), ...rows.filter((row) => row % 4)]],
])('whoever reads back misses no row when %s meanwhile', async (_, changed) => {
  let kept = rows
  const read = vi.fn(async ({ page }: { page: number }) => ({
    total: kept.length,
    list: kept.slice((page - 1) * size, page * size),
  }))
  const next = readBackwards(read, size)
  const seen = [...(await next()).list, ...(await next()).list]
  kept = changed
  for (let hasMore = true; hasMore; ) {
    const page = await next()
    seen.push(...page.list)
    hasMore = page.hasMore
  }
  const missed = kept.filter((row) => !seen.includes(row) && !come.includes(row))
  expect(missed).toEqual([])
  // What has come is passed over.
  expect(read.mock.calls.length).toBeLessThan(9)
})
