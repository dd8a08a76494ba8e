import { Refusal } from '../api/call'
import { showOnPhone } from '../outside/phone'
import type { World } from '../world'

/** Fixed for each mobile number and always good, so that a developer signs in without a phone. */
export const smsCodeOf = (mobile: string) => String((Number(mobile) % 899_981) + 100_000)

export function sendSmsCode(world: World, mobile: string) {
  if (!/^\d{4,15}$/.test(mobile)) throw new Refusal('手机号格式不正确')
  const code = smsCodeOf(mobile)
  world.smsCodes.set(mobile, code)
  world.onSmsCode(mobile, code)
  showOnPhone(world, `sms?mobile=${mobile}`)
}

export function checkSmsCode(mobile: string, code: string) {
  if (code !== smsCodeOf(mobile)) throw new Refusal('验证码错误或已过期')
}
