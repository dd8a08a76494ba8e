/*
 * Lists the platform's own customer service, apart from the staff of any club.
 */
import type { MemberCalls } from './call'
import { briefOf } from './people'

/**
 * Each uid needs a user in the world, or briefOf refuses the whole list. The order fixes ids and
 * work numbers: the first is 1 and P01.
 */
const platformStaff = [10031, 10032, 10033]

export const supportCalls: MemberCalls = {
  'GET /home/customerServiceList': ({ world }) =>
    platformStaff.map((uid, place) => ({
      ...briefOf(world, uid),
      id: place + 1,
      work_no: `P0${place + 1}`,
    })),
}
