import { afterAll, expect } from 'vitest'
import { buildSettings } from '@/shared/buildSettings'
import { localSettings } from '@/standins/platform/localSettings'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { setAuthToken } from '../../http/request'

/** Starts a platform that the API's calls reach, for as long as the test file runs. */
export async function openPlatform(): Promise<Platform> {
  const platform = await startPlatform()
  Object.assign(buildSettings, localSettings(platform.url))
  afterAll(() => platform.close())
  return platform
}

export const people = {
  customer: 10001,
  talent: 10002,
  secondTalent: 10003,
  staff: 10004,
  owner: 10005,
}

export function checkCalls(platform: Platform) {
  /** The next calls are this user's. */
  const as = (uid: number) => setAuthToken(platform.control.signIn({ uid }).token)

  /** Checks how a call reached the platform, and hands on its answer. */
  async function sends<Answer>(call: Promise<Answer>, name: string, wire: object): Promise<Answer> {
    const answer = await call
    const { method, path, query, body } = platform.control.received().at(-1) ?? {}
    expect(`${method} ${path}`).toBe(name)
    const texts = Object.entries(wire).map(([field, value]) => [field, String(value)])
    if (method === 'GET') expect(query).toEqual(Object.fromEntries(texts))
    else expect(body).toEqual(wire)
    return answer
  }

  return { as, sends }
}
