/*
 * Runs the platform once for all tests and speaks to it over HTTP, as a client would, while
 * `platform.control` gives direct access to accounts, tokens and revocation. The tests share one
 * world, so what one of them changes stays changed for the next: the number registered in the
 * second test remains, and the third ends the sessions of user 10001. The storage test therefore
 * signs in afresh, as another user.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Platform, startPlatform } from './server'

let platform: Platform
beforeAll(async () => {
  // No port is given, so the system picks a free one and the tests must build addresses from
  // `platform.url`.
  platform = await startPlatform({ controlSecret: 'secret' })
})
afterAll(() => platform.close())

/**
 * The presence of a body decides the method, so a POST without fields would need `{}`. The HTTP
 * status isn't looked at: a refusal shows in the `code` of the parsed answer.
 */
const call = async (path: string, body?: object, token = '') => {
  const response = await fetch(`${platform.url}/api${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { 'x-token': token },
    body: body && JSON.stringify(body),
  })
  return response.json()
}

const mobile = '13800000001'

test('a captcha ticket is good for one use, the printed SMS code for any', async () => {
  // The outcome is fetched from the platform itself, which has to know the pair for `checkCaptcha`
  // to accept it. The first use deletes the ticket, hence code 1 for the same proof below.
  const { ticket, randstr } = await (await fetch(`${platform.url}/captcha/outcome`)).json()
  const proof = { mobile, captcha_ticket: ticket, captcha_randstr: randstr }
  expect(await call('/user/sendSmsCode', proof)).toMatchObject({ code: 0 })
  expect(await call('/user/sendSmsCode', proof)).toMatchObject({ code: 1, data: null })

  const code = platform.control.accounts()[0]?.code
  await call('/user/mobileLogin', { mobile, code })
  const { data } = await call('/user/mobileLogin', { mobile, code })
  expect(await call('/user/userinfo', undefined, data.token)).toMatchObject({ data: { mobile } })
  // SMS codes have six digits, so the same code with a 0 behind it can't match.
  expect(await call('/user/mobileLogin', { mobile, code: `${code}0` })).toMatchObject({ code: 1 })
})

test('a new number is registered with the SMS code that the phone shows', async () => {
  const { ticket, randstr } = await (await fetch(`${platform.url}/captcha/outcome`)).json()
  const proof = { captcha_ticket: ticket, captcha_randstr: randstr }
  await call('/user/sendSmsCode', { mobile: '13911112222', ...proof })
  const phone = await (await fetch(`${platform.url}/pages/phone`)).text()
  // Takes the digits from the `<output>` element in which the sms page writes the code. Without a
  // match `code` is undefined, and the sign-in below fails instead of this line.
  const [, code] = /<output>(\d+)/.exec(phone) ?? []
  expect(await call('/user/mobileLogin', { mobile: '13911112222', code })).toMatchObject({
    code: 0,
  })
})

test('a revoked or forged token ends in code 100', async () => {
  const { token } = platform.control.signIn({ uid: 10001 })
  expect(await call('/user/balance', undefined, `${token}0`)).toMatchObject({ code: 100 })
  expect(await call('/user/balance', undefined, token)).toMatchObject({ code: 0 })
  // Raises the account's `session_round`, so the very token that was just accepted is refused in
  // the next call.
  platform.control.revoke({ uid: 10001 })
  expect(await call('/user/balance', undefined, token)).toMatchObject({ code: 100 })
})

test('pages of any origin may call with the headers of the client only', async () => {
  const { headers } = await fetch(`${platform.url}/api/user/balance`, {
    method: 'OPTIONS',
    headers: { origin: 'null' },
  })
  expect(headers.get('access-control-allow-origin')).toBe('*')
  expect(headers.get('access-control-allow-headers')).toBe(
    'content-type, x-author, x-version, x-platform, x-token',
  )
})

test('object storage takes the fields in its own order and serves the file', async () => {
  const { token } = platform.control.signIn({ uid: 10002 })
  const { data: sign } = await call('/index/uploadSign', undefined, token)
  const key = `${sign.dir}/note.txt`
  const fields: [string, string | Blob][] = [
    ['success_action_status', '200'],
    ['policy', sign.policy],
    ['x-oss-signature', sign.signature],
    ['x-oss-signature-version', sign.x_oss_signature_version],
    ['x-oss-credential', sign.x_oss_credential],
    ['x-oss-date', sign.x_oss_date],
    ['key', key],
    ['file', new Blob(['line\r\n--line'], { type: 'text/plain' })],
  ]
  const post = async (parts: typeof fields) => {
    const body = new FormData()
    for (const [name, value] of parts) body.append(name, value)
    return (await fetch(sign.host, { method: 'POST', body })).status
  }

  // `file` is the last field, so the reversed form starts with it and ends with the status field.
  expect(await post([...fields].reverse())).toBe(400)
  expect(await post(fields)).toBe(200)
  const file = await fetch(`${sign.host}/${key}`)
  expect(file.headers.get('content-type')).toBe('text/plain')
  // The text holds a line break followed by two dashes, which is how a multipart boundary begins;
  // it must come back whole.
  expect(await file.text()).toBe('line\r\n--line')
})

test('the control port breaks as many calls as asked, for callers with the secret', async () => {
  const control = (secret: string) =>
    fetch(`${platform.url}/control/break`, {
      method: 'POST',
      headers: { 'x-control-secret': secret },
      body: JSON.stringify({ path: '/index/countryCodes', times: 1, body: 'no envelope' }),
    })
  // The wrong secret gets a 404, and the normal answer after it proves that nothing was broken.
  expect((await control('guess')).status).toBe(404)
  expect(await call('/index/countryCodes')).toMatchObject({ code: 0 })
  expect((await control('secret')).status).toBe(200)
  // `times: 1` is used up by this call, so the next one is answered normally again.
  expect(await call('/index/countryCodes')).toBe('no envelope')
  expect(await call('/index/countryCodes')).toMatchObject({ code: 0 })
})
