/*
 * Fills the world with open requests through addRequest, so they get the same defaults, timers and
 * audition rooms as those that users publish. The hall isn't told of them.
 */
import { beijingTime } from '../clock'
import type { World } from '../world'
import type { TalentRequest } from './records'
import { addRequest } from './rules'

type Row = [uid: number, service: number, details: Partial<TalentRequest>, takers?: number[]]

const staff = 10004

const rows: Row[] = [
  [10019, 1106, { cs_uid: staff, quantity: 3, remark: '要会打辅助的，声音好听优先' }],
  [10016, 1202, { cs_uid: staff, companion_type: 2, quantity: 5 }],
  [10022, 1101, { quantity: 3, remark: '想找会报点的' }, [10101, 10107]],
  [10023, 1108, { companion_type: 2, remark: '双排冲星耀，晚上十点前' }],
  [10021, 1200, { talent_gender: 2, remark: '四排缺一，声音温柔的优先' }, [10115]],
  [10013, 1501, { quantity: 2, need_audio: 1, remark: '第二章卡住了，想听听声音再选' }],
]

/** The halls aren't empty when the first talent comes. */
export function addRequests(world: World) {
  for (const [uid, service_id, details, takers = []] of rows) {
    const { takers: taken } = addRequest(world, { uid, service_id, ...details })
    // The map is the stored request's own, so adding to it is enough to make these talents takers.
    for (const taker of takers) taken.set(taker, beijingTime())
  }
}
