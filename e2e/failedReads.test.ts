import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { until } from './support/client'
import { startTogether } from './support/signIn'

const {
  platform,
  people: [{ page: customer }, { page: talent }],
} = await startTogether('customer', 'talent')

/** Where one goes and what one presses there, which reads fail once, and what shows all the same. */
type Place = [route: string, button: string, reads: string[], shown: string[]]

const places: Place[] = [
  [
    '#/',
    '',
    ['/home/banner', '/home/gameCategory', '/home/kingkong', '/home/feed'],
    ['冰湖杯冬季选拔赛', '群星峡谷', '进入大神榜单', '送给'],
  ],
  ['#/rank', '', ['/rank/config'], ['每日零点结算']],
  ['#/wallet', '', ['/user/pendingSettlement'], ['待结算心币 0 个']],
  ['#/shop', '', ['/shop/categories'], ['星夜系列']],
  [
    '#/mine',
    '',
    ['/screen/package/info', '/index/regions'],
    ['屏幕分享 免费版', '浙江省 / 杭州市'],
  ],
  ['#/clubs/1', '', ['/talent/categories', '/talent/index'], ['王牌大神', '南栀']],
  ['#/clubs/1/channel', '', ['/voice/roomInfo'], ['有人一起双排吗']],
  ['#/clubs/1/channel', '赠送记录', ['/gift/roomLog'], ['小心心 × 10']],
  ['#/clubs/1/self-order', '', ['/club/orderNotice'], ['我知道了']],
  [
    '#/clubs/1/users/10002',
    '',
    ['/user/photos', '/gift/wall', '/talent/games', '/talent/reviewList'],
    ['预览第 1 张相册', '奶茶', '排位赛', '查看评价(40)'],
  ],
  ['#/clubs/1/users/10002', '打赏', ['/gift/category'], ['豪华']],
  ['#/clubs/1/users/10002', '举报', ['/report/reasons'], ['垃圾广告']],
  ['#/clubs/1/store-card', '流水', ['/club/storeCardLogs'], ['740钻石']],
  ['#/clubs/1', '星野辰', ['/user/info'], ['访问主页']],
  ['#/clubs/1', '629用户评价', ['/club/reviewList'], ['用户评价 (']],
  ['#/help', '钻石充值', ['/recharge/packages'], ['￥648']],
]

const talentPlaces: Place[] = [
  ['#/mine?section=teammates', '', ['/talent/teammate'], ['已加载全部']],
  ['#/mine?section=skills', '', ['/talent/skills/list'], ['技术上分']],
]

/** What can be read and what is read aloud. */
async function everything(page: Page) {
  const names = await page
    .locator('[aria-label], [alt]')
    .evaluateAll((all) =>
      all.map((one) => one.getAttribute('aria-label') ?? one.getAttribute('alt')),
    )
  return [await page.locator('body').innerText(), ...names].join(' ').replace(/\s+/g, ' ')
}

test.each([
  ['林间小鹿', customer, places],
  ['星野辰', talent, talentPlaces],
])('whatever %s couldn’t read once is there soon, without a click', async (name, page, places) => {
  for (const [route, button, reads, shown] of places) {
    await page.evaluate(() => location.assign('#/help'))
    // What was read before would still be known.
    await page.reload()
    await page.getByRole('button', { name }).waitFor()
    const failures = reads.map((path) => ({ path, status: 502, times: 1 }))
    for (const failure of failures) platform.control.break(failure)
    await page.evaluate((route) => location.assign(route), route)
    const control = { name: button, exact: true }
    const pressed = page.getByRole('button', control).or(page.getByRole('tab', control)).first()
    if (button) await pressed.click()
    await until(`${shown} at ${route} ${button}`, async () => {
      const text = await everything(page)
      return shown.every((part) => text.includes(part))
    })
    expect(failures.map(({ times }) => times)).toEqual(reads.map(() => 0))
  }
})
