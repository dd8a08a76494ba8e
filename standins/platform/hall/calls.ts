import { type Calls, Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { clubOf } from '../clubs/rules'
import { admitTaker } from '../requests/auditionRooms'
import { openRequest, openRequests, withdraw } from '../requests/rules'
import { requestOf, takerOf } from '../requests/views'
import { hallOf, refusalOf } from './rules'
import { tellHall } from './signals'

/** A club's accept-order hall, where its talents take the open requests. */
export const hallCalls: Calls = {
  'GET /club/acceptOrderRoom': ({ world, input }) => ({
    im_group_id: hallOf(clubOf(world, input.number('club_id'))),
  }),

  'GET /talent/grabList': ({ world, uid }) => {
    const offered = openRequests(world).filter(
      (request) => !request.dismissed_by.has(uid) && !refusalOf(world, request, uid),
    )
    return {
      total: offered.length,
      list: offered.map((request) => ({
        ...requestOf(world, request),
        grab_status: request.takers.has(uid) ? 1 : 0,
      })),
    }
  },

  'POST /talent/acceptRequest': ({ world, input, uid }) => {
    const request = openRequest(world, input)
    const refusal = refusalOf(world, request, uid)
    if (refusal) throw new Refusal(refusal)
    if (request.expire_at < beijingTime()) throw new Refusal('需求单已过期')
    if (request.takers.has(uid)) return
    request.takers.set(uid, beijingTime())
    admitTaker(world, request, uid)
    const { id: request_id, club_id } = request
    tellHall(world, club_id, 'accept', { request_id, ...takerOf(world, request, uid) })
  },

  'POST /talent/cancelAccept': ({ world, input, uid }) =>
    withdraw(world, openRequest(world, input), uid),

  'POST /talent/dismissGrab': ({ world, input, uid }) => {
    const request = openRequest(world, input)
    request.dismissed_by.add(uid)
    withdraw(world, request, uid)
  },
}
