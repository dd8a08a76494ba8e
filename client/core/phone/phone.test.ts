import { expect, test } from 'vitest'
import { formatPhoneWithDialCode, normalizeDialCode, validatePhoneNumber } from './phone'

test.each([
  ['', '86', '请输入手机号'],
  ['13800138000', '86', undefined],
  ['13800138000', '+86', undefined],
  ['1380013800', '86', '请输入正确的手机号'],
  ['12800138000', '', '请输入正确的手机号'],
  ['5123', '852', undefined],
  ['512', '852', '请输入正确的手机号'],
  ['1234567890123456', '852', '请输入正确的手机号'],
])('the number "%s" with the code "%s": %s', (number, code, text) =>
  expect(validatePhoneNumber(number, code)).toBe(text),
)

test.each([
  [' +852 ', '852'],
  ['', '86'],
  ['+', '86'],
])('the code "%s" is sent as %s', (code, sent) => expect(normalizeDialCode(code)).toBe(sent))

test.each([
  [' 5123 ', '+852', '+852 5123'],
  ['13800138000', '86', '13800138000'],
  ['', '852', ''],
])('the number "%s" with the code "%s" reads "%s"', (number, code, text) =>
  expect(formatPhoneWithDialCode(number, code)).toBe(text),
)
