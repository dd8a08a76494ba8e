// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { leaveSignInNotice, takeSignInNotice } from './signInNotice'

test('who is signed out reads why, once; who leaves by himself reads no older reason', () => {
  leaveSignInNotice('im-kicked-out:elsewhere')
  expect(takeSignInNotice()).toBe('账号已在其他设备登录，请重新登录')
  expect(takeSignInNotice()).toBeNull()

  leaveSignInNotice('api-unauthorized')
  leaveSignInNotice('settings')
  expect(takeSignInNotice()).toBeFalsy()
})
