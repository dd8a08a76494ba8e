import type { Calls } from '../api/call'
import { briefOf } from '../people/views'

const platformStaff = [10031, 10032, 10033]

export const homeCalls: Calls = {
  'GET /home/customerServiceList': ({ world }) =>
    platformStaff.map((uid, place) => ({
      ...briefOf(world, uid),
      id: place + 1,
      work_no: `P0${place + 1}`,
    })),
}
