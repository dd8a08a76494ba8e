/*
 * Fills a voice channel with people, opens it on a customer's page and floods its chat before
 * anything is measured. Then guests leave and return one by one, by calls straight into the
 * platform's state, which lives in this same process. The page's work is watched during those
 * changes alone, and the total is divided by their number.
 */
import { Client } from '@/e2e/support/client'
import { accountOf, signIn } from '@/e2e/support/signIn'
import { addMember, removeMember } from '@/standins/platform/rooms/rules'
import { startPlatform } from '@/standins/platform/server'
import { crowdChannel } from './crowd'
import { watchWork } from './pageWork'

/** Measures what it costs the page of a full, talkative voice room when somebody comes or goes. */
const people = 250
const seated = 50
const changes = 100
const messages = 5000
const pause = 100

const platform = await startPlatform()
platform.control.captcha({ behaviour: 'pass' })
const { world } = platform
const channel = '双排小屋'
// The people are measured, not their entrances.
const { equipped } = world.accounts.get(accountOf(platform, 'customer').uid) ?? {}
Object.assign(equipped ?? {}, { entrance_effect_id: '', vehicle_id: '' })
const names = crowdChannel(platform, channel, people, seated, 0)
const room = [...world.rooms.values()].find(({ room_name }) => room_name === channel)
if (!room) throw new Error(`There is no channel ${channel}`)
const guests = [...room.members.keys()].slice(0, -seated)

const client = new Client(platform.url)
const page = await signIn(client, platform, 'customer')
await page.evaluate(() => location.assign('#/clubs/1/channel'))
await page.getByRole('navigation', { name: '频道' }).getByText(channel).dblclick()
await page
  .getByRole('main')
  .getByRole('button', { name: names.at(-1) })
  .waitFor()
// Counting from 1 makes the last text carry the number `messages`, which the wait below looks for.
for (let message = 1; message <= messages; message++) {
  const from = `t_${guests[message % guests.length]}`
  platform.control.post({ group: room.im_group_id, from, text: `第 ${message} 句` })
  // The others take part in the same process.
  if (message % 100 === 0) await page.waitForTimeout(20)
}
await page.getByText(`第 ${messages} 句`).waitFor()
await page.waitForTimeout(3000)

/**
 * Watching starts only after the pause, so that the work of taking in the messages isn't counted.
 */
const workSince = await watchWork(page)
// Each guest makes two changes, so 50 guests make the 100 that the total is divided by, and the
// room ends as full as it was.
for (const guest of guests.slice(0, changes / 2)) {
  removeMember(world, room, guest, { reason: 'leave' })
  await page.waitForTimeout(pause)
  addMember(world, room, guest)
  await page.waitForTimeout(pause)
}
const each = (await workSince()) / changes
const title = `\none comes or goes among ${people}, ms`
console.log(`${title.padEnd(39)} ${each.toFixed(1)} (after ${messages} messages)`)

await client.stop()
await platform.close()
process.exit(0)
