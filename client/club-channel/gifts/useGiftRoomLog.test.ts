import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { giftLogReceiverName } from '@/client/wallet/gifts/records'
import { useGiftRoomLog } from './useGiftRoomLog'

const platform = await openPlatform()
const { as } = checkCalls(platform)

test('the gifts of a room that was left never show in the next one', async () => {
  installFakeAppBridge()
  as(people.customer)
  const { items, loading, error, load, reset } = useGiftRoomLog()
  platform.control.break({ path: '/gift/roomLog', times: 1, delay: 200 })
  const late = load(107)
  reset()
  expect(loading.value).toBe(false)
  platform.control.giveGift({ room: 103, from: people.talent, to: people.staff, gift: '奶茶' })
  await load(103)
  await late
  expect(items.value.map(giftLogReceiverName)).toEqual(['云屿客服·小满'])

  platform.control.break({ path: '/gift/roomLog', times: 1, code: 1, msg: '房间已关闭' })
  await load(103)
  expect([items.value, error.value, loading.value]).toEqual([[], '房间已关闭', false])
})
