import { expect, test } from 'vitest'
import { buildAlbumGridSlots } from './albumSlots'

const photos = (count: number) =>
  Array.from({ length: count }, (_, id) => ({ id, url: `${id}.png` }))

/** Which photos stand to the left and to the right of the current one. */
function sidesOf(count: number, current: number) {
  const slots = buildAlbumGridSlots(photos(count), current)
  const side = (name: string) =>
    slots.filter(({ id }) => id.startsWith(name)).map(({ index }) => index)
  return [side('left'), side('right')]
}

test.each([
  [1, 0, [], []],
  [3, 1, [0], [2]],
  [6, 5, [1, 2, 3, 4], [0]],
  [8, 7, [3, 4, 5, 6], [0, 1, 2]],
  [10, 0, [5, 6, 7, 8], [1, 2, 3, 4]],
  [10, 4, [0, 1, 2, 3], [5, 6, 7, 8]],
  [10, 8, [4, 5, 6, 7], [9, 1, 2, 3]],
  [10, 9, [5, 6, 7, 8], [1, 2, 3, 4]],
])('of %i photos, beside number %i stand %j and %j', (count, current, left, right) =>
  expect(sidesOf(count, current)).toEqual([left, right]),
)

test('wherever the reader is, no photo and no place is taken twice', () => {
  for (const count of [1, 3, 6, 10, 14]) {
    for (const { id: current } of photos(count)) {
      const slots = buildAlbumGridSlots(photos(count), current)
      const places = slots.map(({ gridColumn, gridRow }) => `${gridColumn} ${gridRow}`)
      expect(slots).toHaveLength(Math.min(count, 9))
      expect(new Set(slots.map(({ key }) => key)).size).toBe(slots.length)
      expect(new Set(places).size).toBe(slots.length)
      expect(slots.find(({ isCenter }) => isCenter)).toMatchObject({
        index: current,
        gridColumn: '3',
        gridRow: '1 / span 2',
      })
    }
  }
})

test.each([-1, 3])('there is no photo number %i of three', (current) =>
  expect(buildAlbumGridSlots(photos(3), current)).toEqual([]),
)
