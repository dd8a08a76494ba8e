import type { UserPhoto } from '@/client/core/api/user'

interface Placed {
  photo: UserPhoto
  index: number
}

export interface AlbumSlot extends Placed {
  id: string
  gridColumn: string
  gridRow: string
  /** A photo keeps its element while it moves between slots. */
  key: string
  isCenter: boolean
}

const sideSize = 4

/** The current photo in the middle, its neighbours in two rows to the left and right of it. */
export function buildAlbumGridSlots(photos: readonly UserPhoto[], current: number): AlbumSlot[] {
  const all = photos.map((photo, index): Placed => ({ photo, index }))
  const center = all[current]
  if (!center) return []
  const before = all.slice(0, current)
  const after = all.slice(current + 1)
  const left = before.splice(-sideSize)
  const right = after.splice(0, sideSize)
  // A side that is short takes what the other has no room for.
  left.push(...after.splice(0, sideSize - left.length))
  right.push(...before.splice(Math.max(0, before.length + right.length - sideSize)))
  return [
    ...left.map((placed, place) => toSlot(placed, `left-${place + 1}`, 1 + (place % 2), place)),
    { ...toSlot(center, 'center', 3, 0), gridRow: '1 / span 2', isCenter: true },
    ...right.map((placed, place) => toSlot(placed, `right-${place + 1}`, 4 + (place % 2), place)),
  ]
}

const toSlot = (placed: Placed, id: string, column: number, place: number): AlbumSlot => ({
  ...placed,
  id,
  gridColumn: String(column),
  gridRow: place < 2 ? '1' : '2',
  key: `photo-${placed.photo.id}`,
  isCenter: false,
})
