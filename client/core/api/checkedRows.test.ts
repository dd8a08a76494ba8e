import { expect, test } from 'vitest'
import { z } from 'zod'
import { digits, toCheckedList, words } from './checkedRows'

const row = z.looseObject({
  id: digits,
  name: words.optional(),
  club: z.looseObject({}).optional(),
  people: z.array(z.looseObject({ uid: digits.optional() })).optional(),
})

test.each([
  [
    { id: 1, name: '小鹿', more: [1] },
    { id: 1, name: '小鹿', more: [1] },
  ],
  [
    { id: '1', people: [{ uid: true }] },
    { id: 1, people: [{ uid: 1 }] },
  ],
  [{ id: 1, name: null, people: null }, { id: 1 }],
  [
    { id: 1, people: [null, { uid: null }] },
    { id: 1, people: [{}] },
  ],
  [
    { id: 1, name: 5, club: [] },
    { id: 1, name: '5' },
  ],
  [{ id: 1, club: {}, people: {} }, { id: 1 }],
  [{ id: 1, people: '鹿' }, undefined],
  [{ id: null }, undefined],
  [null, undefined],
])('the row %o is read as %o, and hides no other', (sent, read) => {
  const { list, received } = toCheckedList(row)({ list: [sent, { id: 2 }] })
  expect(list).toEqual([...(read ? [read] : []), { id: 2 }])
  expect(received).toBe(2)
})

test.each([null, { list: null }, { total: 0 }])('%o is an empty list', (answer) =>
  expect(toCheckedList(row)(answer)).toEqual({ total: 0, list: [], received: 0 }),
)
