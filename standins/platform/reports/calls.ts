/*
 * One table feeds both the list of reasons and the check of a submitted one, so a key added here
 * is offered and accepted at once.
 */
import { type Calls, Refusal } from '../api/call'

const reasons = {
  abuse: '辱骂、人身攻击',
  fraud: '欺诈、私下交易',
  porn: '色情低俗',
  advertising: '垃圾广告',
  minor: '侵害未成年人',
  other: '其他',
}

export const reportCalls: Calls = {
  'GET /report/reasons': () => ({
    list: Object.entries(reasons).map(([key, name]) => ({ key, name })),
  }),

  'POST /report/submit': ({ world, input }) => {
    if (!world.users.has(input.number('target_uid'))) throw new Refusal('被举报用户不存在')
    if (!(input.text('reason') in reasons)) throw new Refusal('请选择举报原因')
  },
}
