import { expect, test } from 'vitest'
import { fitting } from '@/client/core/api/checkedRows'
import { csOrder, csRequest } from './csOrderRecords'

test.each([
  [csOrder, { remark: null, user: null, cs_nickname: null, game_logo: 'a.png' }, true],
  [csOrder, { talent_uids: '5' }, false],
  [csOrder, { talent: ['5'] }, false],
  [csRequest, { buyer: { custom_id: 5 }, talents: [{ custom_id: 'x' }] }, true],
  [csRequest, { talents: '5' }, false],
])('a row with %2$o fits: %3$s', (record, row, fits) =>
  expect(fitting(record)(row) !== undefined).toBe(fits),
)
