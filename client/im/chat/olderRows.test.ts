import { expect, test } from 'vitest'
import { readOlderRows } from './olderRows'

const size = 10
const rows = Array.from({ length: 45 }, (_, place) => 45 - place)

test.each([
  ['nothing', []],
  ['three of the newest', [45, 44, 41]],
  ['more than a page', rows.slice(2, 17)],
  ['some of all pages', [44, 33, 22, 11]],
])('whoever reads back misses no row when %s is taken back meanwhile', async (_, takenBack) => {
  let kept = rows
  const read = async (page: number) => ({
    total: kept.length,
    list: kept.slice((page - 1) * size, page * size),
  })
  const seen: unknown[] = []
  let reached = { page: 0, total: 0, hasMore: true }
  while (reached.hasMore) {
    const page = await readOlderRows(read, size, reached)
    seen.push(...page.list)
    reached = page.reached
    if (reached.page === 2) kept = rows.filter((row) => !takenBack.includes(row))
  }
  expect(kept.filter((row) => !seen.includes(row))).toEqual([])
})
