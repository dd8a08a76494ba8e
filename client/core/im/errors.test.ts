/*
 * Pins how a failure of any shape becomes an error code and a text for the user. Tables feed raw
 * numbers, records, texts and Errors to extractImErrorCode and mapImError. The remaining tests
 * check that a mapped error can still be classified and that an ApiError passes through as the
 * same object.
 */
import { expect, test } from 'vitest'
import { ApiError } from '../http/apiError'
import { extractImErrorCode, isNotGroupMemberError, mapImError } from './errors'

const relayed = (text: string) =>
  new Error(`Error invoking remote method 'im:request': Error: ${text}`)

// A code in a text needs four to six digits, so 123 and 1234567 both give nothing. In the nested
// case the record holding the code sits at depth 5, one past the limit.
test.each([
  [10007, 10007],
  [{ data: { code: '80001' } }, 80001],
  [{ data: { status: 80001 } }, undefined],
  ['{"ErrorCode": "-20003"}', -20003],
  ['code: 123', undefined],
  ['code=1234567', undefined],
  [new Error('failed, code = 80004'), 80004],
  [{ a: { b: { c: { d: { e: { code: 80001 } } } } } }, undefined],
  [null, undefined],
])('the code in %o is %o', (failure, code) => {
  expect(extractImErrorCode(failure)).toBe(code)
})

test('a failure that holds itself ends the search', () => {
  const failure: Record<string, unknown> = {}
  failure.cause = failure
  expect(extractImErrorCode(failure)).toBeUndefined()
})

test.each([
  [relayed('code: 80004'), '图片内容未通过安全审核，请更换后重试'],
  [relayed('Dirty Word found'), '消息内容未通过安全审核，请修改后重试'],
  [relayed('Invalid sender or receiver identifier'), '无法发送：对方账号无效'],
  [relayed('only group member can send'), '你已不在该群聊中，请重新进入房间后再试'],
  [relayed('IM 请求超时'), '消息服务异常，请稍后重试'],
  ['自己的文字', '自己的文字'],
  ['', 'IM 请求失败'],
  [undefined, 'IM 请求失败'],
])('%o reads "%s"', (failure, text) => {
  expect(mapImError(failure).message).toBe(text)
})

test('who can show an error can still tell what it is', () => {
  const error = mapImError(relayed('only group member can send'))
  expect(isNotGroupMemberError(error)).toBe(true)
  expect(isNotGroupMemberError(mapImError(relayed('IM 请求超时')))).toBe(false)
})

test("the API's errors stay what they are", () => {
  const error = new ApiError(401, '登录已过期')
  expect(mapImError(error)).toBe(error)
})
