import { beijingTime } from '../clock'
import { readyAccounts } from '../people/seed'
import type { World } from '../world'
import type { Voucher } from './records'

type Row = [name: string, value: number, days: number, details?: Partial<Voucher>]

const rows: Row[] = [
  ['新人立减券', 10, 7],
  ['满百减三十', 30, 21, { least_amount: 100 }],
  ['云屿专享券', 50, 45, { least_amount: 200, club_ids: [1] }],
  ['冰湖杯纪念券', 20, -3],
  ['新人体验券', 0, 30, { type: 1, club_ids: [1] }],
]

export function addVouchers(world: World) {
  for (const { uid } of readyAccounts(world)) {
    const vouchers = rows.map(([name, face_value_zs, days, details]) => ({
      id: ++world.lastId,
      name,
      type: 2,
      face_value_zs,
      least_amount: 0,
      club_ids: [],
      expire_at: beijingTime(days * 24 * 60).slice(0, 10),
      ...details,
    }))
    world.accounts.get(uid)?.vouchers.push(...vouchers)
  }
}
