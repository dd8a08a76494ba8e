import { expect, test } from 'vitest'
import { refundByRatio, refundCap, talentShareAmount } from './refunds'

test.each([
  ['t_7', 57],
  [8, 0],
  [9, 12],
  [5, 0],
  [undefined, 0],
])('the share of %o is %d', (uid, share) => {
  const talents = [
    { talent_uid: 7, share_amount: '57.9' },
    { uid: 8, share_amount: -3 },
    { im_user_id: 'dev_t_9', share_amount: 12 },
    { share_amount: 99 },
  ]
  expect(talentShareAmount({ talents }, uid)).toBe(share)
})

test.each([
  [57.9, 100, 1, 57],
  [0, 100, 3, 33],
  [0, 1, 3, 1],
  [0, 0, 3, 0],
])('a share of %d in %d for %d can give back %d', (share, paid, companions, cap) =>
  expect(refundCap(share, paid, companions)).toBe(cap),
)

test.each([
  [99, 0.1, 9],
  [5, 0.1, 1],
  [5, 1, 5],
  [0, 0.5, 0],
  [50, 0, 0],
])('of %d the part %d is %d', (cap, ratio, refund) =>
  expect(refundByRatio(cap, ratio)).toBe(refund),
)
