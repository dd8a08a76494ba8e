// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { toRequestSummary } from './requestSummary'
import SelectionSummary from './SelectionSummary.vue'

const request = { game_name: '群星峡谷', companion_type: 2, price: 50, price_type: 2 }
const storeCardNote = '使用店存卡「海湾卡」88%折扣'

test.each([
  [{}, { total: 100, amount: 100 }, '参考合计100钻石'],
  [{}, { total: 0, amount: 0 }, ''],
  [{}, { total: 100, amount: 88, storeCardNote }, `参考合计88钻石原价100钻石（${storeCardNote}）`],
  [{}, { total: 100, amount: 100, storeCardNote, chosen: true }, '订单金额100钻石'],
  [{}, { total: 100, amount: 88, amountAfterVoucher: 58 }, '参考合计58钻石88'],
  [{ coupon_id: 3 }, { total: 100, amount: 100 }, '参考合计100钻石代金券支付'],
])('a request with %o that comes to %o says "%s"', (more, sums, words) => {
  const summary = toRequestSummary({ ...request, ...more })
  if (!summary) throw new Error('No summary')
  const text = mount(SelectionSummary, { props: { summary, chosen: false, ...sums } }).text()
  const facts = '群星峡谷—陪玩双陪性别不限数量1小时参考单价50钻石/小时'
  expect(text.replace(/\s/g, '')).toBe(facts + words)
})

test('until the server says what a request is about, there is nothing to show', () => {
  expect([null, { request_id: 8, price: 5 }].map(toRequestSummary)).toEqual([undefined, undefined])
})
