import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { requestSmsCode } from '@/client/core/api/user'
import { resetMobile, resetPassword } from './securityApi'

test('another mobile number is bound without a captcha, and a new password set', async () => {
  const platform = await openPlatform()
  checkCalls(platform).as(people.customer)
  const asked = { mobile: '13911112222', country_code: '86' }
  await requestSmsCode(asked)
  const code = platform.world.smsCodes.get(asked.mobile) ?? ''
  await resetMobile({ ...asked, code })
  const password = ' new one '
  await resetPassword({ password })
  const account = platform.world.accounts.get(people.customer)
  expect(account).toMatchObject({ mobile: asked.mobile, password })
})
