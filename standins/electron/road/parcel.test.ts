/*
 * Runs messages through a packer and reader pair and checks what arrives and how many bytes travel
 * beside the head. The helper's default of 100,000 bytes lies above the 65,536 from which a field
 * counts as a frame.
 */
import { isDeepStrictEqual } from 'node:util'
import { expect, test } from 'vitest'
import { ParcelPacker, ParcelReader } from './parcel'

const frame = (shade: number, length = 100_000) => new Uint8Array(length).fill(shade)

test('messages arrive as they were sent, whatever frames they carry', () => {
  const moving = frame(1)
  const messages = [
    { type: 'ready', nothing: undefined },
    { seq: 1, data: moving, rest: [1] },
    frame(3),
    null,
    { seq: 2, data: moving.with(99_999, 7) },
    { seq: 3, data: moving.with(99_999, 7) },
    { type: 'between', icon: frame(4, 10) },
    { seq: 4, data: moving.with(50_000, 8) },
    { seq: 5, data: frame(9, 200_000) },
    { seq: 6, data: moving, second: frame(2) },
    [moving],
  ]
  const packer = new ParcelPacker()
  const reader = new ParcelReader()
  const arrived = messages.map((message) => {
    // The function makes packing throw before the packer remembers frame(5). Had it been
    // remembered, the next comparison would be with a frame that the reader never got.
    expect(() => packer.pack({ data: frame(5), refused() {} })).toThrow('could not be cloned')
    return reader.read(packer.pack(message))
  })
  // Compared at the end, since a frame that is held must not change.
  expect(arrived.filter((message, at) => !isDeepStrictEqual(message, messages[at]))).toEqual([])
})

test('a frame that changes a little is sent for a little', () => {
  const packer = new ParcelPacker()
  const frames = [frame(1), frame(1).with(20_000, 2)]
  // Index 20,000 lies in block 1 (16,384 to 32,767), so that one block travels whole.
  expect(frames.map((data) => packer.pack({ data }).bytes.length)).toEqual([100_000, 16384])
})
