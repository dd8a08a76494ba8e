import { expect, test } from 'vitest'
import { examDetailFields } from './examDetail'

test.each([
  [
    { exam_level: ' ', 考核等级: '王者' },
    { examLevel: '王者', passLevel: '' },
  ],
  [
    { pass_level: 3, 考官评语: '稳' },
    { passLevel: '3', examinerRemark: '稳' },
  ],
  [[{ examiner_pass: 2, club_pass: 1 }], { examinerPassText: '不通过', clubPassText: '通过' }],
  [
    { exam_price: 0, accept_time: null, end_time: '待定' },
    { examPrice: '0', acceptTime: '', endTime: '待定' },
  ],
  [undefined, { clubName: '', examinerPassText: '' }],
])('%o says %o', (detail, fields) => expect(examDetailFields(detail)).toMatchObject(fields))
