import { type Calls, Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { clubOf } from '../clubs/rules'
import { openRequest, openRequests } from '../requests/rules'
import { requestOf } from '../requests/views'
import { hallOf } from './rules'

/** A club's accept-order hall, where its talents take the open requests. */
export const hallCalls: Calls = {
  'GET /club/acceptOrderRoom': ({ world, input }) => ({
    im_group_id: hallOf(clubOf(world, input.number('club_id'))),
  }),

  'GET /talent/grabList': ({ world, uid }) => {
    const skills = world.talents.get(uid)?.skills
    const offered = openRequests(world).filter(
      (request) =>
        request.uid !== uid &&
        !request.dismissed_by.has(uid) &&
        skills?.some(({ service_id }) => service_id === request.service_id),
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
    const request = openRequest(world, input.number('request_id'))
    if (!world.talents.has(uid)) throw new Refusal('只有大神可以抢单')
    request.takers.set(uid, beijingTime())
  },

  'POST /talent/cancelAccept': ({ world, input, uid }) => {
    openRequest(world, input.number('request_id')).takers.delete(uid)
  },

  'POST /talent/dismissGrab': ({ world, input, uid }) => {
    openRequest(world, input.number('request_id')).dismissed_by.add(uid)
  },
}
