/*
 * Answers a club's notices: one in full when an id is given, or else a page of those whose title
 * contains the keywords, without their content.
 */
import { type Calls, Refusal } from '../api/call'

export const noticeCalls: Calls = {
  'GET /club/notices': ({ world, input }) => {
    const notices = world.notices.filter(({ club_id }) => club_id === input.number('club_id'))
    if (input.has('id')) {
      const notice = notices.find(({ id }) => id === input.number('id'))
      if (!notice) throw new Refusal('公告不存在')
      return notice
    }
    const found = notices.filter(({ title }) => title.includes(input.text('keywords')))
    return input.page(found.map(({ content, ...listed }) => listed))
  },
}
