/*
 * Serves a list of emoji and draws each picture when it is asked for. Both answers come from the
 * one table, so a new row is listed and can be drawn without further changes.
 */
import { type Exchange, send, sendJson } from '../http'
import { moonFace } from '../pictures/moonFace'

/** The platform's own emoji, in the order in which they are offered: name, label and face. */
const emoji: [name: string, label: string, face: Parameters<typeof moonFace>][] = [
  ['hello', '你好', ['glad', 'smile', 'hand']],
  ['thanks', '谢谢', ['shut', 'smile', 'blush']],
  ['cheer', '加油', ['dot', 'open', 'spark']],
  ['morning', '早安', ['glad', 'smile', 'spark']],
  ['night', '晚安', ['shut', 'round', 'sleep']],
  ['laugh', '大笑', ['cross', 'open']],
  ['shocked', '震惊', ['dot', 'round', 'sweat']],
  ['shy', '害羞', ['shut', 'wave', 'blush']],
  ['thinking', '思考', ['dot', 'side', 'hand']],
  ['love', '比心', ['wink', 'smile', 'heart']],
  ['received', '收到', ['dot', 'smile']],
  ['haha', '哈哈', ['glad', 'open', 'blush']],
  ['cry', '想哭', ['sad', 'down', 'tear']],
  ['angry', '生气', ['cast', 'down']],
  ['playful', '调皮', ['wink', 'open']],
  ['proud', '得意', ['shut', 'side']],
  ['like', '点赞', ['wink', 'smile', 'spark']],
  ['hug', '拥抱', ['glad', 'smile', 'hands']],
  ['wronged', '委屈', ['sad', 'wave']],
  ['bye', '再见', ['glad', 'open', 'hand']],
  ['gofight', '冲鸭', ['cast', 'open', 'spark']],
  ['heart', '爱心眼', ['loving', 'open', 'hearts']],
  ['hardwork', '辛苦了', ['shut', 'smile', 'sweat']],
  ['dizzy', '头晕', ['dizzy', 'wave']],
  ['newyear', '新年好', ['glad', 'open', 'hands']],
]

const fileOf = (name: string) => `@custom_${name}.svg`

/** "lmemoji/config.json" says which there are; the pictures lie beside it. */
export function answerOfficialEmoji({ response, url, rest }: Exchange) {
  // A picture's address is the url given here, a slash and a name from the list. Both lists keep
  // the order of the table.
  if (rest === 'lmemoji/config.json') {
    const data = emoji.map(([name, label]) => ({ name: fileOf(name), label }))
    const list = data.map(({ name }) => name)
    return sendJson(response, { type: 2, url: `${url.origin}/emoji/lmemoji`, data, list })
  }
  // A name that is not in the table gives the empty list, so face stays undefined and the answer
  // is 404.
  const [, , face] = emoji.find(([name]) => rest === `lmemoji/${fileOf(name)}`) ?? []
  if (face) send(response, 200, 'image/svg+xml', moonFace(...face))
  else send(response, 404, 'text/plain', '')
}
