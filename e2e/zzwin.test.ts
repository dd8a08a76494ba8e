import { test } from 'vitest'
import { startPlatform } from '@/standins/platform/server'
import { Client } from './support/client'
import { signIn } from './support/signIn'
test('t', async () => {
  const platform = await startPlatform(); platform.control.captcha({ behaviour: 'pass' })
  const t = performance.now(); const log = (x: string) => console.log(x, Math.round(performance.now() - t))
  const client = new Client(platform.url)
  await client.window('auth'); log('auth')
  await signIn(client, platform, 'customer'); log('main')
  await client.stop(); log('stopped'); console.log(client.output.split('\n').map(l => l.slice(0, 150)).slice(-25).join('\n'))
  await platform.close()
}, 60000)
