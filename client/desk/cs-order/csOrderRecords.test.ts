import { expect, test } from 'vitest'
import { checkAnswer } from '@/client/core/api/checkAnswer'
import { csOrderList, csRequestList } from './csOrderRecords'

test.each([
  [csOrderList, { remark: null, user: null, game_logo: 'a.png' }, true],
  [csOrderList, { cs_nickname: null }, false],
  [csOrderList, { talent_uids: ['5'] }, false],
  [csOrderList, { talent: [null] }, false],
  [csRequestList, { buyer: { custom_id: 5 }, talents: [{ custom_id: 'x' }] }, true],
  [csRequestList, { talents: null }, false],
])('one row decides about the whole list', (record, row, fits) => {
  const answer = { list: [{}, row], extra: 1 }
  const result = record.safeParse(answer)
  expect(result.success).toBe(fits)
  if (result.success) expect(result.data).toEqual(answer)
})

test('the failure names the field that is wrong', () =>
  expect(() => checkAnswer(csOrderList, { list: [{}, { cs_nickname: null }] })).toThrow(
    '服务器数据有误（list.1.cs_nickname）',
  ))
