/*
 * Turns short scripted lines into stored messages, so that chats can be written down as plain
 * tuples. Helpers build the message bodies, and a bare string counts as text. The lines are then
 * added in the order given, which fixes their sequences, so a script has to run from oldest to
 * newest for times and sequences to agree.
 */
import type { World } from '../world'
import { addMessage, markRead } from './conversations'
import type { Draft } from './records'

type Body = Pick<Draft, 'type' | 'payload'>

export const text = (words: string, ...mentioned: number[]): Body => ({
  type: 'TIMTextElem',
  payload: { text: words, atUserList: mentioned.map((uid) => `t_${uid}`) },
})
export const sticker = (token: string): Body => ({
  type: 'TIMFaceElem',
  payload: { index: 1, data: token },
})
export const emoji = (name: string): Body => ({
  type: 'TIMFaceElem',
  payload: { index: 2, data: `@custom_${name}.svg` },
})
export const voice = ({ origin }: World, second: number): Body => ({
  type: 'TIMSoundElem',
  payload: { url: `${origin}/files/voice/${second}.wav`, second },
})
export const photo = ({ origin }: World, name: string): Body => ({
  type: 'TIMImageElem',
  payload: {
    imageInfoArray: [
      { type: 1, url: `${origin}/images/scene/${name}.png`, width: 960, height: 540 },
    ],
  },
})
export const notice = (words: string): Body => ({ type: 'RoomNotice', payload: { text: words } })

/** Some answer the line that stands so many lines above them. */
export type Line = [minutesAgo: number, from: number, body: Body | string, answers?: number]

const bodyOf = (body: Body | string) => (typeof body === 'string' ? text(body) : body)

/**
 * An answered line must carry text or be a photo: any other body has no image array, and taking
 * its first entry would throw.
 */
function quoteOf({ users }: World, [, uid, body]: Line) {
  const user = users.get(uid)?.nickname
  const { payload } = bodyOf(body)
  if (payload.text) return { type: 'text', uid: `t_${uid}`, user, text: payload.text }
  const [{ url = '' } = {}] = payload.imageInfoArray as { url?: string }[]
  return { type: 'image', uid: `t_${uid}`, user, imageUrl: url }
}

/** What was said in one chat before the developer comes. */
export function addLines(
  world: World,
  lines: Line[],
  addressFrom: (uid: number) => Pick<Draft, 'conversationType' | 'to'>,
) {
  for (const [place, [minutesAgo, uid, body, answers]] of lines.entries()) {
    // Counts upwards from the line itself: at index 3, an `answers` of 1 quotes index 2. Zero or
    // nothing means no quote, and JSON.stringify then leaves the key out.
    const answered = answers && lines[place - answers]
    const quote = answered ? quoteOf(world, answered) : undefined
    const cloudCustomData = JSON.stringify({ type: 'room_public_chat_sender', sender: {}, quote })
    const address = addressFrom(uid)
    addMessage(world, `t_${uid}`, { ...address, ...bodyOf(body), cloudCustomData }, minutesAgo)
    // Who writes has read what stood there.
    markRead(world, `t_${uid}`, address.conversationType + address.to)
  }
}

/**
 * Split at spaces, so a phrase can't contain one. Small talk takes phrases and people in turn and
 * starts over when either list runs out; its lines stand 30 minutes apart.
 */
const words =
  '早 早呀 昨晚几点睡的 三点 ……注意身体 今天谁值班 我，下午场 求带一把 来，开黑一号 稍等我拿个外卖 又是外卖 刚那把可惜了 差一个大招 下把拿回来 换个辅助试试 我来我来 谁把歌单切了 不是我 是我，抱歉 好听的，别切 明天降温，记得加衣服 收到 晚点见'.split(
    ' ',
  )

/** Fills more than one page of a history, oldest first. */
export const smallTalk = (count: number, minutesAgo: number, people: readonly number[]): Line[] =>
  Array.from({ length: count }, (_, place) => [
    minutesAgo - place * 30,
    people[place % people.length] ?? 0,
    words[place % words.length] ?? '',
  ])
