import { type Calls, type MemberCall, Refusal } from '../api/call'
import { clubOf } from '../clubs/rules'
import { cancelOrder, orderAt, startService } from '../orders/rules'
import { examinersOf, judgeExam, orderExam } from './rules'
import { examClubOf, examGameOf } from './views'

/** An exam, from the choice of its game to the verdict; see `Exam` for its states. */
export const examCalls: Calls = {
  'GET /exam/examClubs': ({ world }) =>
    [...world.clubs.values()]
      .filter((club) => examinersOf(world, club.id).length > 0)
      .map((club) => examClubOf(world, club)),

  'GET /exam/orderFilters': ({ world, input }) => {
    const club = clubOf(world, input.number('club_id'))
    return { list: club.games.map((game) => examGameOf(world, club.id, game)) }
  },

  'POST /exam/placeOrder': orderExam,

  'POST /exam/acceptOrder': (call) => startService(call.world, examAt(call, 'examiner', 0)),
  'POST /exam/refuseOrder': (call) => cancelOrder(call.world, examAt(call, 'examiner', 0), 2),
  'POST /exam/cancelOrder': (call) => cancelOrder(call.world, examAt(call, 'candidate', 0), 3),
  'POST /exam/examinerReview': (call) =>
    judgeExam(call.world, examAt(call, 'examiner', 1), call.input.number('pass') === 1),
}

/** The exam, when the caller takes that part in it and it stands where the call begins. */
function examAt({ world, input, user }: MemberCall, part: 'examiner' | 'candidate', from: number) {
  const order = orderAt(world, input)
  const uid = part === 'examiner' ? order.talent_uids[0] : order.uid
  if (!order.exam || uid !== user.uid) throw new Refusal('考试订单不存在')
  if (order.talent_status !== from) throw new Refusal('考试订单已处理')
  return order
}
