/*
 * Checks both sides of the masking: secrets must vanish from whatever is attached to a log line,
 * and ordinary text must come out unchanged. The rest covers values that could break or slow down
 * logging, such as cycles, throwing getters and huge texts.
 */
import { expect, test } from 'vitest'
import { redactLogMeta, redactText } from './redactLogMeta'

const secrets = ['s3cret-pass', '135790', 'tick-et-77', 'sess.9f8e7d', 'eJw-signature']

const signInBody = { mobile: '13800000000', password: secrets[0], code: secrets[1] }
const cardBody = {
  real_name: secrets[0],
  idcard: secrets[1],
  bank_card_no: secrets[2],
  bank_mobile: secrets[3],
}
/**
 * `nested` is JSON inside an object that one case turns into JSON again, so its quotes arrive
 * escaped more than once.
 */
const captchaBody = { captcha_ticket: secrets[2], nested: JSON.stringify(signInBody) }

test.each<[string, unknown]>([
  ['a body as object', { data: signInBody, status: 400 }],
  ['a body as text', { config: { data: JSON.stringify(signInBody) } }],
  ['a bank card', { request: { data: cardBody } }],
  ['a text within a text', { data: JSON.stringify(captchaBody) }],
  ['headers', { Headers: { 'X-Token': secrets[3], accept: '*/*' } }],
  ['an IM login', { action: 'login', payload: { userId: 't_1', userSig: secrets[4] } }],
  ['an IM credential', [{ user_sig: secrets[4], expire_at: 1 }]],
  ['an address', `GET /buy?uid=1&token=${secrets[3]}&x=2`],
  ['an address with nothing before the secret', `https://a.example/buy2?token=${secrets[3]}`],
  ['a printed object', `body { password: '${secrets[0]}', code: '${secrets[1]}' }`],
  ['a printed header', `x-token: ${secrets[3]}`],
  ['an error', new Error(`refused: {"token":"${secrets[3]}"}`)],
  ['quotes inside a secret', `{"password":"${secrets[0]}\\"${secrets[1]}"}`],
  ['a text that was cut off', `{"password":"${secrets[0]}`],
])('%s keeps its secrets', (_case, value) => {
  // The result is searched as one text, so a secret is found at whatever depth it was left.
  const written = JSON.stringify(redactLogMeta(value))
  for (const secret of secrets) expect(written).not.toContain(secret)
  // Without this, a result that simply lost the whole value would pass as well.
  expect(written).toContain('***')
})

// Near misses: a word after "token:" has no digit and stays, and so do a numeric `code` and one in
// capitals like 'ECONNRESET'.
test.each([
  'Unexpected token } in JSON at position 12',
  'token: required',
  '{"code":1004,"message":"手机号格式错误","data":null}',
  "{ code: 'ECONNRESET', syscall: 'read' }",
  'TypeError: x is undefined\n    at Token (file:///C:/app/token.js:12:34)',
  `said: "half a sentence`,
])('a text without a secret stays: %s', (text) => {
  expect(redactText(text)).toBe(text)
})

test('error codes stay readable beside a masked SMS code', () => {
  // A `code` is masked only if it is text that doesn't look like a name in capitals: 2001 is a
  // number, 'ENOENT' such a name, '123456' neither.
  expect(redactLogMeta([{ code: 2001 }, { code: 'ENOENT' }, { code: '123456' }])).toEqual([
    { code: 2001 },
    { code: 'ENOENT' },
    { code: '***' },
  ])
})

test('odd values neither fail nor flood the log, and the original is untouched', () => {
  const meta: Record<string, unknown> = { token: 'abc', bytes: new Uint8Array(5_000_000) }
  // The cycle ends by depth: levels 0 to 6 are copied and the next becomes '[MaxDepth]', so
  // `JSON.stringify` gets a finite value.
  meta.self = meta
  Object.defineProperty(meta, 'broken', {
    enumerable: true,
    // A getter that throws must cost only its own field, not the whole log line.
    get: () => {
      throw new Error('no')
    },
  })
  const written = JSON.stringify(redactLogMeta(meta))
  expect(written.length).toBeLessThan(1000)
  expect(written).toContain('[MaxDepth]')
  expect(written).toContain('[5000000 bytes]')
  expect(meta.token).toBe('abc')
})

test.each(['aGVsbG8', 'token:', 'a:"'])('a long text of "%s" is cut and takes no time', (piece) => {
  const start = performance.now()
  // The text is cut to 4000 characters before the patterns run, and a short note of its full
  // length follows, hence the limit of 5000. The pieces resemble the start of a field, which makes
  // the patterns search the most.
  expect(redactText(piece.repeat(300_000)).length).toBeLessThan(5000)
  expect(performance.now() - start).toBeLessThan(1000)
})
