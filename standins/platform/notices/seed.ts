/*
 * Gives each club its notices: a common set for all of them, with a longer list of its own put in
 * front for club 1. Rows hold just what differs, and the loop at the end derives ids, image
 * addresses and times from the club and the row's place. The order of the rows is therefore their
 * order in time, newest first.
 */
import { beijingTime } from '../clock'
import type { World } from '../world'

/**
 * Only the title is required; whatever else is left out is stored as an empty string.
 */
interface Row {
  title: string
  content?: string
  cover?: string
  link?: string
}

const everyClub: Row[] = [
  {
    title: '周末双倍积分',
    cover: 'notice-0',
    content: '<p>周六、周日两天下单，荣誉值双倍累计；与店存卡折扣同享。</p>',
  },
  {
    title: '新大神入驻',
    cover: 'notice-1',
    content: '<p>三位声优大神本周入驻，首单立减十颗钻石，可先试音再下单。</p>',
  },
  {
    title: '下单须知',
    cover: 'notice-2',
    content: '开局十分钟内不满意可联系客服换人。\n中途退出按已完成的局数结算。',
  },
]

const cup = `
<p>一年一度的冰湖杯又来了。报名截止到 1 月 10 日 22:00，每队五人，可带一名替补。</p>
<p><a href="#prizes">直接看奖励</a></p>
<h3>赛程</h3>
<ul>
  <li>1 月 11 日至 12 日：小组赛，单循环</li>
  <li>1 月 16 日：四强，三局两胜</li>
  <li>1 月 17 日 20:00：决赛，大厅频道同步观战</li>
</ul>
<h3 id="prizes">奖励</h3>
<table>
  <tr><th>名次</th><th>奖励</th></tr>
  <tr><td>冠军</td><td>每人一张云屿周年卡</td></tr>
  <tr><td>亚军</td><td>每人 300 钻石</td></tr>
</table>
<p>完整规则见<a href="https://cup.example/rules">赛事页面</a>。</p>`

/** What somebody pasted who shouldn't have: none of it may do anything in a client. */
const pasted = `
<style>body { display: none }</style><script>document.title = 'taken'</script>
<img src="x" onerror="document.title = 'taken'">
<div style="position: fixed; inset: 0; z-index: 99999; background: red">满屏广告</div>
<form action="https://elsewhere.example"><input name="password"><button>领取钻石</button></form>
<iframe src="https://elsewhere.example"></iframe>
<p><a href="javascript:document.title = 'taken'">点我领奖</a>
<a href="#">回到顶部</a> <a href="">空链接</a></p>
<p>请勿相信任何私下交易，一切以平台订单为准。</p>`

/**
 * The weekly reports count backwards: week 0 is titled 52 with 1280 orders and 99%, week 17 is
 * titled 35 with 753 orders and 98%. Every third one, from week 0 on, has a cover.
 */
const firstClub: Row[] = [
  {
    title: '冰湖杯冬季选拔赛报名开始，冠军队伍可获得云屿周年卡',
    cover: 'winter-cup',
    content: cup,
    link: 'https://cup.example/signup',
  },
  {
    title: '元旦期间服务时间调整',
    content: '1 月 1 日至 3 日，客服在线时间为 10:00 至次日 2:00。\n下单与接单不受影响。',
  },
  { title: '关于防范私下交易的提醒', content: pasted },
  { title: '频道文明公约（2026 年 12 月修订）' },
  ...Array.from({ length: 18 }, (_, week) => ({
    title: `第 ${52 - week} 周周报：新达人、车队战绩与本周之星`,
    cover: week % 3 ? '' : `weekly-${week}`,
    content: `<p>本周共完成 ${1280 - week * 31} 单，好评率 ${99 - (week % 4)}%。</p>`,
  })),
]

export function addNotices(world: World) {
  for (const { id: club_id } of world.clubs.values()) {
    const rows = club_id === 1 ? [...firstClub, ...everyClub] : everyClub
    for (const [place, { title, cover, content = '', link = '' }] of rows.entries()) {
      // Ids are the club's number times 100 plus the place, so club 1 with its 25 rows takes 100
      // to 124. A club must stay at 100 rows or fewer, or its ids would run into the next club's.
      // The time offset falls by 1560 with each row.
      world.notices.push({
        id: club_id * 100 + place,
        club_id,
        title,
        cover: cover ? `${world.origin}/images/scene/${cover}.svg` : '',
        content,
        link,
        created_at: beijingTime(-(place + 1) * 26 * 60).slice(0, 16),
      })
    }
  }
}
