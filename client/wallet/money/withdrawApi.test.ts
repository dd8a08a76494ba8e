import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { getContractStatus, isContractSigned } from './withdrawApi'

const platform = await openPlatform()
checkCalls(platform).as(people.talent)

test.each([
  [{ status: '6' }, true],
  [{ status: 5 }, false],
  [{ status: true }, false],
  [null, false],
])('a contract that stands at %o is signed: %o', async (data, signed) => {
  platform.control.break({ path: '/contract/status', times: 1, code: 0, data })
  expect(isContractSigned((await getContractStatus()).status)).toBe(signed)
})
