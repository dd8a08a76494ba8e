import { expect, test } from 'vitest'
import { auditErrorText, auditStatusBadge, isAuditPassed } from './mediaAudit'

test.each([
  [undefined, true, undefined, ''],
  [null, true, '待审核', ''],
  ['', true, '待审核', ''],
  [0, false, '待审核', ''],
  [1, false, '审核中', ''],
  [2, true, undefined, ''],
  [3, false, '审核失败', '内容未通过审核'],
])('audit status %o: passed %o, badge %o, text %o', (status, passed, label, text) => {
  expect(isAuditPassed(status)).toBe(passed)
  expect(auditStatusBadge(status)?.label).toBe(label)
  expect(auditErrorText(status, ' ')).toBe(text)
})
