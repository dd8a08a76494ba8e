/*
 * Signs users in by SMS code or by password and ends both ways in a token for a uid. Accounts are
 * found by mobile number; only the SMS way registers a number that isn't known yet. Captcha
 * tickets are kept in the world and spent by `checkCaptcha`.
 */
import { type Calls, type Input, open, Refusal } from '../api/call'
import { issueToken } from '../credentials'
import { addPerson } from '../people/seed'
import type { World } from '../world'
import { checkSmsCode, sendSmsCode } from './codes'

export const signInCalls: Calls = {
  'POST /user/sendSmsCode': open(({ world, input, uid }) => {
    // Whoever is signed in binds another number, which takes no captcha.
    if (!uid) checkCaptcha(world, input)
    sendSmsCode(world, input.text('mobile'))
  }),

  'POST /user/mobileLogin': open(({ world, input }) => {
    const mobile = input.text('mobile')
    checkSmsCode(mobile, input.text('code'))
    // Reached only with a right code, so a wrong one never creates an account.
    const uid = uidOfMobile(world, mobile) ?? register(world, mobile)
    return { token: issueToken(world, uid) }
  }),

  'POST /user/login': open(({ world, input }) => {
    checkCaptcha(world, input)
    const uid = uidOfMobile(world, input.text('username'))
    const password = input.values.password
    // An unknown number and a wrong password get the same refusal, so the answer doesn't tell
    // which numbers are registered.
    if (!uid || !password || world.accounts.get(uid)?.password !== password) {
      throw new Refusal('手机号或密码错误')
    }
    return { token: issueToken(world, uid) }
  }),
}

/** The vendor's own ticket for the case that its service is away. */
const recoveryTicket = /^trerror_1001_\d+_\d+$/

function checkCaptcha({ captchaTickets }: World, input: Input) {
  const ticket = input.text('captcha_ticket')
  const isGood =
    recoveryTicket.test(ticket) || captchaTickets.get(ticket) === input.text('captcha_randstr')
  // Comes after the comparison, which needs the entry, and before the refusal, so a failed try
  // spends the ticket too.
  captchaTickets.delete(ticket)
  if (!isGood) throw new Refusal('人机验证已失效，请重新验证')
}

const uidOfMobile = ({ accounts }: World, mobile: string) =>
  [...accounts].find(([, account]) => account.mobile === mobile)?.[0]

function register(world: World, mobile: string) {
  // One above the highest uid: 10024 after 10023. It needs at least one user, as the maximum of
  // nothing is -Infinity.
  const uid = Math.max(...world.users.keys()) + 1
  addPerson(world, { uid, nickname: `新朋友${uid}` }, mobile)
  return uid
}
