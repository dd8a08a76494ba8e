/*
 * Plays short stories of calls against a running platform and checks how the order ends. A story
 * is a list of step names joined by commas; each name leads to a caller, a call and a body in
 * steps. The ids that one answer returns are carried into the calls after it. One platform serves
 * all stories and is reset before each, so none depends on another.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { callAs } from '../callAs'
import { type Platform, startPlatform } from '../server'

let platform: Platform
beforeAll(async () => {
  platform = await startPlatform()
})
afterAll(() => platform.close())
beforeEach(() => platform.control.reset())

const [customer, talent, staff] = [10001, 10002, 10004]
/**
 * Serves for placing an order as well as for choosing talents, and names the same talent who acts
 * in the steps below.
 */
const details = { uid: customer, service_id: 1100, talent_uids: [talent] }

const steps: Record<string, [by: number, call: string, body?: object]> = {
  'customer places': [customer, 'placeOrder', { service_id: 50_100 }],
  'staff places': [staff, 'csPlaceOrder', details],
  'customer publishes': [customer, 'createRequest', { service_id: 1100 }],
  'customer chooses': [customer, 'selectTalents', details],
  'talent takes': [talent, 'acceptRequest'],
  'talent withdraws': [talent, 'cancelAccept'],
  'staff publishes': [staff, 'csCreateRequest', details],
  'staff chooses': [staff, 'csSelectTalents', details],
  'staff ends': [staff, 'csEndOrder'],
  'staff cancels': [staff, 'csCancelOrder'],
  'customer pays': [customer, 'confirmOrder'],
  'customer cancels': [customer, 'cancelOrder'],
  'customer ends': [customer, 'endService', { endRole: 'user' }],
  'talent accepts': [talent, 'acceptOrder'],
  'talent refuses': [talent, 'refuseOrder'],
  'talent ends': [talent, 'endService', { endRole: 'talent' }],
}

// The order's status, its talents' status, and whether the customer's money is gone.
test.each([
  ['customer places', '1/0 paid'],
  ['customer places, talent accepts', '2/1 paid'],
  ['customer places, talent refuses', '5/3 free'],
  ['customer places, customer cancels', '5/4 free'],
  ['customer places, talent accepts, customer cancels', '2/1 paid'],
  ['customer places, talent accepts, customer ends', '2/1 paid'],
  ['customer places, talent accepts, customer ends, talent ends', '3/2 paid'],
  ['customer places, talent accepts, staff cancels', '5/4 free'],
  ['customer places, talent accepts, staff ends, staff cancels', '3/2 paid'],
  ['staff places', '6/0 free'],
  ['staff places, talent accepts', '6/0 free'],
  ['staff places, customer cancels', '4/4 free'],
  ['staff places, customer pays', '1/0 paid'],
  ['staff places, customer pays, talent accepts', '2/1 paid'],
  ['customer publishes, talent takes, customer chooses', '2/1 paid'],
  [
    'customer publishes, talent takes, talent withdraws, customer chooses',
    'undefined/undefined free',
  ],
  ['staff publishes, talent takes, staff chooses', '6/1 free'],
  ['staff publishes, talent takes, staff chooses, customer cancels', '4/4 free'],
  ['staff publishes, talent takes, staff chooses, customer pays', '2/1 paid'],
])('%s: %s', async (story, state) => {
  const { world } = platform
  // A function, as the balance is read both before and after the story.
  const diamonds = () => world.accounts.get(customer)?.zs ?? 0
  const before = diamonds()

  // Both ids go along with every call, whether it needs them or not, so steps need not name them.
  const known = { order_no: '', request_id: 0 }
  for (const step of story.split(', ')) {
    const [uid, call, body] = steps[step] ?? [0, '']
    // A step may be refused: then it changes nothing.
    const answer = callAs(platform, uid, `/talent/${call}`, { ...known, ...body })
    // A refusal becomes an empty answer, which keeps the known ids and lets the story go on. So a
    // customer who cancels after the talent accepted still ends at 2/1 paid.
    Object.assign(known, await answer.catch(() => ({})))
  }

  // Where no order came about, the lookup gives undefined and the state reads undefined/undefined,
  // as in the story of the talent who withdraws before being chosen.
  const order = world.orders.get(known.order_no)
  // Only the balance at the end counts, so an order that was paid and then fully refunded reads as
  // free.
  const money = diamonds() < before ? 'paid' : 'free'
  expect(`${order?.status}/${order?.talent_status} ${money}`).toBe(state)
})
