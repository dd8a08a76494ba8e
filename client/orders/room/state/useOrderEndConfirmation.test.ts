import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { ref, shallowRef } from 'vue'
import type { Order } from '@/client/core/api/talentOrder'
import type { RoomMemberRecord } from '@/client/core/api/voiceRecords'
import { useUserStore } from '@/client/core/stores/user'
import { recordOrderEndConfirmation } from './endConfirmations'
import { useOrderEndConfirmation } from './useOrderEndConfirmation'

const order = shallowRef<Order | null>(null)
const members = shallowRef<readonly RoomMemberRecord[]>([])

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().profile = { uid: 1 }
  members.value = []
  order.value = {
    uid: 1,
    detail: { talents: [{ talent_uid: 2 }, { talent_uid: 2 }, { talent_uid: 3, nickname: ' ' }] },
  }
})

const confirm = (uid: number, nickname: string, time: string, role = 'talent', order_no = 'NO1') =>
  recordOrderEndConfirmation({ order_no, uid, nickname, role, time })

function read() {
  const end = useOrderEndConfirmation(ref('NO1'), order, members)
  const rows = end.endParticipantRows.value
  return {
    asks: end.endRequestInitiatorName.value,
    active: end.hasActiveEndRequest.value,
    own: end.hasSelfConfirmed.value,
    rows: rows.map(({ label, confirmed }) => `${label}${confirmed ? ' ✓' : ''}`),
  }
}

test('the buyer and each talent once, by the names that are known', () => {
  expect(read()).toEqual({ asks: '', active: false, own: false, rows: ['您', '达人1', '达人2'] })
  const listed = { uid: 1, nickname: '林间小鹿', is_dev: false, member_level: null }
  members.value = [listed as RoomMemberRecord]
  useUserStore().profile = { uid: 2 }
  expect(read().rows).toEqual(['林间小鹿', '我', '达人2'])
})

test('the latest of the others asks, and who has agreed carries a mark', () => {
  confirm(3, '星野辰', '2027-01-01T10:00:00.000Z')
  confirm(2, '夜航船长', '2027-01-01 17:00:00')
  confirm(9, '别人', '2027-01-01T23:00:00.000Z', 'talent', 'NO2')
  const asked = { asks: '星野辰', active: true, own: false }
  expect(read()).toEqual({ ...asked, rows: ['您', '达人1 ✓', '达人2 ✓'] })
  confirm(1, '林间小鹿', '', 'user')
  expect(read()).toMatchObject({ ...asked, own: true, rows: ['您 ✓', '达人1 ✓', '达人2 ✓'] })
})

test('without an order those who have agreed are its talents', () => {
  order.value = null
  confirm(3, '星野辰', '')
  confirm(1, '林间小鹿', '', 'user')
  expect(read().rows).toEqual(['星野辰 ✓'])
})
