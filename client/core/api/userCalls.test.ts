import { expect, test } from 'vitest'
import * as notification from './notification'
import * as recharge from './recharge'
import { fetchRegions } from './region'
import * as report from './report'
import { checkCalls, openPlatform, people } from './testing/localPlatform'
import * as user from './user'

const platform = await openPlatform()
const { as, sends, passes } = checkCalls(platform)
const { customer, talent: talentUid } = people

test('a user reads notices, buys diamonds and reports somebody', async () => {
  as(customer)
  const page = { page: 1, size: 2 }
  const notices = await passes(notification.getNotificationList, 'GET /notification/list', page)
  expect(notices).toMatchObject({ total: 4, list: [{ jump_type: 'talent_order' }, {}] })
  const unread = () =>
    sends(notification.getUnreadNotificationCount(), 'GET /notification/unreadCount', {})
  expect(await unread()).toBe(2)
  const id = notices.list[0]?.id ?? 0
  await sends(notification.markNotificationRead(id), 'POST /notification/read', { id })
  expect(await unread()).toBe(1)

  const [pack] = await sends(recharge.getRechargePackages(), 'GET /recharge/packages', {})
  const order = { package_id: pack?.id, amount: Number(pack?.price), channel: 'alipay' } as const
  const created = await sends(recharge.createRechargeOrder(order), 'POST /recharge/createOrder', {
    ...order,
    scene: 'native',
  })
  const { order_no } = created
  expect(recharge.rechargeQrText(created)).toContain(order_no)
  const status = recharge.getRechargePayStatus(order_no, { params: { scene: 'native' } })
  expect(
    await sends(status, 'GET /recharge/payStatus', { scene: 'native', order_no }),
  ).toMatchObject({ is_paid: false, status: 0 })

  const { list } = await sends(report.getReportReasons(), 'GET /report/reasons', {})
  const complaint = { target_uid: talentUid, reason: list[0]?.key ?? '' }
  await sends(
    report.submitReport({ ...complaint, description: ' ', images: [] }),
    'POST /report/submit',
    complaint,
  )
})

test('a user keeps the own profile, and looks at others', async () => {
  as(customer)
  const { list: hobbies } = await sends(user.getHobbyList(), 'GET /user/hobbyList', {})
  const cities = await passes(fetchRegions, 'GET /index/regions', { level: 2, pid: 13 })
  const changes = {
    signature: '今晚开黑',
    hobbies: `${hobbies[1]?.id}`,
    hometown_code: `13,${cities[0]?.id}`,
  }
  await passes(user.updateUserInfo, 'POST /user/updateInfo', changes)
  await sends(user.setProfileCover('cover.png'), 'POST /user/setCover', { url: 'cover.png' })
  const own = await sends(user.getCurrentUserInfo(), 'GET /user/userinfo', {})
  expect(own).toMatchObject({ ...changes, cover: 'cover.png', rank_title: { name: '周榜守护' } })

  const page = { page: 1, size: 20 }
  await passes(user.addMyPhoto, 'POST /user/userPhotos', { url: 'new.png' })
  const photos = await passes(user.getMyPhotos, 'GET /user/userPhotos', page)
  expect(photos.list[0]).toMatchObject({ url: 'new.png', audit_status: 0 })
  const seen = await passes(user.getUserPhotos, 'GET /user/photos', { id: customer, ...page })
  expect(seen.list).not.toContainEqual(expect.objectContaining({ url: 'new.png' }))
  const ids = [photos.list[0]?.id ?? 0]
  await sends(user.deleteMyPhotos(ids), 'DELETE /user/userPhotos', { ids: `${ids}` })
  expect((await user.getMyPhotos()).total).toBe(photos.total - 1)

  const other = await passes(user.getUserInfoById, 'GET /user/info', { id: talentUid })
  expect(other).toMatchObject({ uid: talentUid, nickname: '星野辰' })
  const found = user.searchUsers({ keyword: ' 星野 ' })
  expect((await sends(found, 'GET /user/search', { keyword: '星野' })).list).toHaveLength(1)
})

test('a talent turns charm into diamonds and names a bank card', async () => {
  as(talentUid)
  const before = await sends(user.getBalance(), 'GET /user/balance', {})
  await sends(user.getPendingSettlement(), 'GET /user/pendingSettlement', {})
  const packages = await sends(user.getExchangePackages(), 'GET /user/exchangePackages', {})
  const [pack] = packages.list
  const exchanged = await passes(user.exchangeCharm, 'POST /user/exchange', {
    package_id: pack?.id ?? 0,
  })
  expect(exchanged.zs_balance).toBe(before.zs + (pack?.zs_amount ?? 0))
  const query = { code: 'ml', page: 1, size: 10 } as const
  const log = await passes(user.getWalletLog, 'GET /user/walletLog', query)
  expect(log.list[0]).toMatchObject({ balance: exchanged.ml_balance })

  const card = {
    real_name: '星野辰',
    idcard: '110101199001011234',
    bank_name: '江城银行',
    bank_card_no: '6222000000000001',
    bank_branch: '滨江支行',
    bank_mobile: '13800000002',
  }
  await passes(user.bindBankCard, 'POST /user/userBankCard', card)
  const cards = await sends(user.getBankCards(), 'GET /user/userBankCard', {})
  expect(cards.at(-1)).toMatchObject(card)
  const ids = cards.map(({ id }) => id)
  await sends(user.deleteBankCards(ids), 'DELETE /user/userBankCard', { ids: ids.join(',') })
  expect(await user.getBankCards()).toEqual([])
})

test('another mobile number is bound without a captcha, and a new password set', async () => {
  as(customer)
  const mobile = '13911112222'
  const asked = { mobile, country_code: '86' }
  await passes(user.requestSmsCode, 'POST /user/sendSmsCode', asked)
  const code = platform.world.smsCodes.get(mobile) ?? ''
  await passes(user.resetMobile, 'POST /user/resetMobile', { ...asked, code })
  await passes(user.resetPassword, 'POST /user/resetPwd', { password: ' new one ' })
  expect(platform.world.accounts.get(customer)).toMatchObject({ mobile, password: ' new one ' })
})
