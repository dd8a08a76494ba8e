/*
 * Lists the reviews of a club or a talent, and lets a customer write, read and delete the review
 * of an order of their own. The public lists go through passedReviews, so a new review shows up
 * there only once its audit_status is 2. The customer's own calls find reviews by order number,
 * whatever the audit said.
 */
import { type Calls, type MemberCall, Refusal } from '../api/call'
import { appearanceOf } from '../appearance/views'
import { orderAt } from '../orders/rules'
import { accountOf } from '../people/rules'
import { briefOf } from '../people/views'
import type { World } from '../world'
import type { Review } from './records'
import { addReview } from './rules'

export const reviewCalls: Calls = {
  'GET /club/reviewList': ({ world, input }) =>
    input.page(
      passedReviews(world)
        .filter(({ club_id }) => club_id === input.number('club_id'))
        .map((review) => reviewOf(world, review)),
    ),

  'GET /talent/reviewList': ({ world, input }) =>
    input.page(
      passedReviews(world)
        .filter(({ target_id }) => target_id === input.number('talent_id'))
        .map((review) => reviewOf(world, review)),
    ),

  'POST /talent/review': (call) => {
    const { world, input } = call
    const order = ownOrder(call)
    if (order.status !== 3 || order.exam) throw new Refusal('订单完成后才能评价')
    if (order.is_reviewed) throw new Refusal('该订单已评价')
    const star = input.number('star')
    if (![1, 2, 3, 4, 5].includes(star)) throw new Refusal('请选择评分')
    // Marked once every check has passed, so a refused attempt, say with a star of 6, can be
    // repeated.
    order.is_reviewed = 1
    const photos = input.values.photos ?? []
    addReview(world, order, { star, content: input.text('content'), photos: photos as string[] })
  },

  'GET /talent/orderReview': (call) => {
    const { order_no } = ownOrder(call)
    return { reviews: call.world.reviews.filter((review) => review.order_no === order_no) }
  },

  /** The order stays reviewed: nobody writes a second time. */
  'DELETE /talent/review': (call) => {
    const { order_no } = ownOrder(call)
    call.world.reviews = call.world.reviews.filter((review) => review.order_no !== order_no)
  },
}

/**
 * Somebody else's order gets the answer that it doesn't exist, so order numbers can't be probed
 * for other people's orders.
 */
function ownOrder({ world, input, user }: MemberCall) {
  const order = orderAt(world, input)
  if (order.uid !== user.uid) throw new Refusal('订单不存在')
  return order
}

const passedReviews = ({ reviews }: World) =>
  reviews.filter(({ audit_status }) => audit_status === 2)

function reviewOf(world: World, review: Review) {
  const { nickname, avatar } = briefOf(world, review.uid)
  const { avatar_frame_static, avatar_frame_animated } = appearanceOf(
    world,
    accountOf(world, review.uid),
  )
  // A review keeps no time of change, so updated_at repeats the time of its creation.
  return {
    ...review,
    order_type: 2,
    nickname,
    avatar,
    avatar_frame_static,
    avatar_frame_animated,
    updated_at: review.created_at,
  }
}
