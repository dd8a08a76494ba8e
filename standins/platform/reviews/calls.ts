import type { Calls } from '../api/call'
import { appearanceOf } from '../appearance/views'
import { accountOf } from '../people/rules'
import { briefOf } from '../people/views'
import type { World } from '../world'
import type { Review } from './records'

export const reviewCalls: Calls = {
  'GET /club/reviewList': ({ world, input }) =>
    input.page(
      world.reviews
        .filter(({ club_id }) => club_id === input.number('club_id'))
        .map((review) => reviewOf(world, review)),
    ),

  'GET /talent/reviewList': ({ world, input }) =>
    input.page(
      world.reviews
        .filter(({ target_id }) => target_id === input.number('talent_id'))
        .map((review) => reviewOf(world, review)),
    ),
}

function reviewOf(world: World, review: Review) {
  const { nickname, avatar } = briefOf(world, review.uid)
  const { avatar_frame_static, avatar_frame_animated } = appearanceOf(
    world,
    accountOf(world, review.uid),
  )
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
