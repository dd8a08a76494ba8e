import type { Person } from '@/client/core/identity/person'

/** A picture of the local platform, such as "scene/cloud-club". */
export const picture = (name: string): string => `/images/${name}.svg`

const person = (name: string, avatar: string, memberLevel?: number): Person => ({
  name,
  avatar: picture(`avatar/${avatar}`),
  memberLevel,
})

export const bean = {
  ...person('糖豆不甜', 'bean', 38),
  avatarFrameStatic: picture('frame/frame-starlight'),
}
export const owl = person('夜航船长', 'owl', 61)
export const north = person('北野', 'north', 27)
export const mia = person('小满', 'mia', 18)
/** With as long a name as one can have. */
export const wind = person('晚风和一整个夏天的橘子汽水都一起送给你呀好不好', 'wind', 5)

export const clubNotice = `
  <h2>冰湖杯冬季选拔赛</h2>
  <p>报名截止到 1 月 10 日 22:00，<span style="color: #c00000">每队五人</span>，见<a href="#prizes">奖励</a>与
    <a href="https://cup.example/rules">完整规则</a>。</p>
  <img src="${location.origin}${picture('scene/wave-club')}" alt="冰湖的夜">
  <h3>赛程</h3>
  <ul><li>1 月 11 日至 12 日：小组赛，单循环</li><li>1 月 17 日 20:00：决赛</li></ul>
  <blockquote>大厅频道同步观战。</blockquote>
  <h3 id="prizes">奖励</h3>
  <table><tr><th>名次</th><th>每人</th></tr><tr><td>冠军</td><td>云屿周年卡</td></tr></table>
  <p><a href="#">回到顶部</a></p>`
