import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { FloatingMember } from '@/shared/ipc/floatingPayload'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, picture, until } from './support/client'
import { accountOf, signIn } from './support/signIn'

let platform: Platform
let client: Client
let main: Page

beforeAll(async () => {
  platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
  client = new Client(platform.url)
  main = await signIn(client, platform, 'customer')
})
afterAll(async () => {
  await client.stop()
  await platform.close()
})

const look = async (route: string) => (await client.hands.lookAtWindow(route)) ?? {}
const untilShown = (route: string) =>
  until(`${route} to be shown`, async () => 'visible' in (await look(route)) && (await look(route)))

const member = (uid: number, onMic: boolean): FloatingMember => {
  return { id: `${uid}`, uid, name: `成员${uid}`, role: 'member', onMic }
}

test('a voice room floats over everything until it is left', async () => {
  const states = await main.evaluateHandle(() => {
    const states: unknown[] = []
    window.AppBridge?.floating.onHostStateChanged((state) => states.push(state))
    return states
  })
  const lastState = () => states.evaluate((all) => all.at(-1))
  const open = (roomId: number) =>
    main.evaluate(
      (roomId) => window.AppBridge?.window.openFloating({ kind: 'voice', title: '夜话', roomId }),
      roomId,
    )

  expect(await open(3)).toEqual({ success: true })
  const floating = await client.window('floating')
  expect(await untilShown('/floating')).toMatchObject({
    focused: false,
    alwaysOnTop: true,
    ignoresMouse: true,
    bounds: { x: 0, width: 180, height: 80 },
  })
  await until('the host state', async () => (await lastState()) !== undefined)
  expect(await lastState()).toMatchObject({ open: true, roomId: 3 })
})
