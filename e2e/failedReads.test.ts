import { expect, test } from 'vitest'
import { until } from './support/client'
import { startSignedIn } from './support/signIn'

const { platform, page } = await startSignedIn('customer')

/** Where one goes and what one presses there, which reads fail once, and what shows all the same. */
const places: [route: string, button: string, reads: string[], shown: string[]][] = [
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

/** What can be read and what is read aloud. */
async function everything() {
  const names = await page
    .locator('[aria-label], [alt]')
    .evaluateAll((all) =>
      all.map((one) => one.getAttribute('aria-label') ?? one.getAttribute('alt')),
    )
  return [await page.locator('body').innerText(), ...names].join(' ').replace(/\s+/g, ' ')
}

test('whatever a page or dialog couldn’t read once is there soon, without a click', async () => {
  for (const [route, button, reads, shown] of places) {
    await page.evaluate(() => location.assign('#/help'))
    // What was read before would still be known.
    await page.reload()
    await page.getByRole('button', { name: '林间小鹿' }).waitFor()
    const failures = reads.map((path) => ({ path, status: 502, times: 1 }))
    for (const failure of failures) platform.control.break(failure)
    await page.evaluate((route) => location.assign(route), route)
    if (button) await page.getByRole('button', { name: button, exact: true }).first().click()
    await until(`${shown} at ${route} ${button}`, async () => {
      const text = await everything()
      return shown.every((part) => text.includes(part))
    })
    expect(failures.map(({ times }) => times)).toEqual(reads.map(() => 0))
  }
})
