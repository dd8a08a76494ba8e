import type { Platform } from './server'

/** What somebody does whose screens play no part: the answer's data, or an error that says why not. */
export async function callAs(platform: Platform, uid: number, path: string, body?: object) {
  const response = await fetch(`${platform.url}/api${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { 'x-token': platform.control.signIn({ uid }).token },
    body: body && JSON.stringify(body),
  })
  const { code, msg, data } = await response.json()
  if (Number(code) !== 0) throw new Error(msg)
  return data
}
