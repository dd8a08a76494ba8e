/*
 * Fills two rooms with scripted talk, from notices and quotes to stickers, voice and photos. The
 * lines are kept by room number and written into the matching group's thread in order.
 */
import type { World } from '../world'
import { addLines, emoji, type Line, notice, photo, smallTalk, sticker, text, voice } from './lines'

/** What was said in the first club's rooms before the developer comes. */
const roomChats = (world: World): Record<number, Line[]> => ({
  101: [
    [190, 10004, notice('接待大厅已开启，文明交流，谨防私下交易。')],
    [64, 10012, '刚来的朋友可以先看看置顶的点单指南'],
    [41, 10003, '有人一起双排吗？我在双排小屋等[1f60a]'],
    [38, 10014, '来了来了[1f3c3]', 1],
    [12, 10004, '今晚的包间还剩两间，需要的喊我'],
  ],
  107: [
    ...smallTalk(75, 4000, [10003, 10012, 10014]),
    [1500, 10003, '昨天那首歌叫什么来着'],
    [1498, 10012, '《月亮打烊了》，歌单在置顶'],
    [1490, 10003, emoji('thanks')],
    [95, 10005, notice('今晚九点冰湖杯选拔赛，报名的小伙伴请提前十分钟进房试麦。')],
    [90, 10002, '到了，先试个麦'],
    [89, 10002, voice(world, 6)],
    [87, 10012, '声音清楚[1f44d]'],
    [80, 10014, '谁先谁后，掷骰子决定'],
    [79, 10014, sticker('[dice-5]')],
    [78, 10003, sticker('[dice-2]')],
    [77, 10003, '……三局两胜'],
    [60, 10012, photo(world, 'lake-1')],
    [59, 10012, '刚拍的湖边，风有点大，明天谁要一起去，记得多穿一件外套'],
    [58, 10002, '这也太好看了吧', 2],
    [31, 10005, text('@星野辰 等会儿你带第一队', 10002)],
    [30, 10002, emoji('received')],
    [6, 10014, '❤️ 大家加油，打完一起吃夜宵 🍜'],
  ],
})

export function addRoomChats(world: World) {
  // The room number becomes the group id, 107 giving "room-107". Within a room the minutes must
  // fall from line to line: the 75 lines of small talk run from 4000 down to 1780, just ahead of
  // the line at 1500.
  for (const [room, lines] of Object.entries(roomChats(world))) {
    addLines(world, lines, () => ({ conversationType: 'GROUP', to: `room-${room}` }))
  }
}
