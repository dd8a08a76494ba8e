import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { getReportReasons, submitReport } from './reportApi'

const platform = await openPlatform()
const { as, sends } = checkCalls(platform)

test('a report leaves out what the user left empty', async () => {
  as(people.customer)
  const { list } = await getReportReasons()
  const report = { target_uid: people.talent, reason: list[0]?.key ?? '' }
  const sent = submitReport({ ...report, description: ' ', images: [] })
  await sends(sent, 'POST /report/submit', report)
})

test('a reason has a key and a name', async () => {
  const data = [{ key: ' a ', name: ' b ' }, { key: '', name: 'c' }, 'd']
  platform.control.break({ path: '/report/reasons', times: 1, code: 0, data })
  expect(await getReportReasons()).toEqual({ list: [{ key: 'a', name: 'b' }] })
})
