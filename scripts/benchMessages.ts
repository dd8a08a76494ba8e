/*
 * Gives a customer a chat with each of many made-up people, opens the message window and lets it
 * settle. Then some of them write again, one at a time, and the window's work meanwhile is divided
 * by the number of those messages.
 */
import { Client } from '@/e2e/support/client'
import { accountOf, signIn } from '@/e2e/support/signIn'
import { startPlatform } from '@/standins/platform/server'
import { watchWork } from './pageWork'

/** Measures what each private message costs the message window of somebody who knows many people. */
const people = 1000
const messages = 20

const platform = await startPlatform()
platform.control.captcha({ behaviour: 'pass' })
const { world, control } = platform
const { uid } = accountOf(platform, 'customer')
const somebody = world.users.get(accountOf(platform, 'talent').uid)
if (!somebody) throw new Error('Nobody writes')
const senders = Array.from({ length: people }, (_, index) => 50_001 + index)
// The names are spread last, so that each copy of the talent gets an identity of its own;
// `im_user_id` has to match the `from` of its messages.
for (const sender of senders) {
  const names = { uid: sender, im_user_id: `t_${sender}`, nickname: `好友 ${sender}` }
  world.users.set(sender, { ...somebody, ...names })
  control.post({ uid, from: `t_${sender}`, text: '在吗' })
}

const client = new Client(platform.url)
const main = await signIn(client, platform, 'customer')
const toolbar = main.getByRole('complementary', { name: '右侧工具栏' })
await toolbar.getByRole('button', { name: '消息' }).click()
const page = await client.window('message')
await page.getByRole('button', { name: '好友' }).first().waitFor()
await page.waitForTimeout(3000)

const workSince = await watchWork(page)
// These senders have all written before, so their messages go to existing chats.
for (const sender of senders.slice(0, messages)) {
  control.post({ uid, from: `t_${sender}`, text: '今晚来吗' })
  await page.waitForTimeout(500)
}
const each = (await workSince()) / messages
console.log(`${`\na message among ${people} chats, ms`.padEnd(39)} ${each.toFixed(1)}`)

await client.stop()
await platform.close()
