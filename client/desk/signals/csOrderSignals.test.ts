import { afterEach, expect, test, vi } from 'vitest'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import {
  acceptCsOrderSignalOnce,
  isCsOrderForSelf,
  isCsOrderSignalInScope,
  isTrustedCsOrderSender,
  normalizeCsOrderPayload,
  parseCsOrderConfirmSignal,
  parseCsOrderRenewSignal,
  releaseCsOrderSignal,
} from './csOrderSignals'

vi.useFakeTimers()
afterEach(() => vi.advanceTimersByTime(600_000))

const message = (fields: Partial<NormalizedImMessage>): NormalizedImMessage => ({
  type: 'TIMCustomElem',
  isSelf: false,
  ...fields,
})

test('each parser takes its own kind of signal, as text or as an object', () => {
  const signal = {
    type: 'cs_order_confirm',
    event: 'new',
    seq: 7,
    ts: '12',
    data: { order_no: 'A1' },
  }
  for (const data of [signal, JSON.stringify(signal)]) {
    const sent = message({ payload: { data } })
    expect(parseCsOrderRenewSignal(sent)).toBeUndefined()
    expect(parseCsOrderConfirmSignal(sent)).toEqual({
      type: 'cs_order_confirm',
      event: 'new',
      seq: '7',
      ts: 12,
      data: normalizeCsOrderPayload({ order_no: 'A1' }),
    })
  }
})

const order = {
  order_no: 'A1',
  buyer_uid: 0,
  im_user_id: '',
  body: '',
  order_price: 0,
  quantity: '',
  companion_type: 0,
}

test.each([
  [{ order_no: {} }, undefined],
  [{ order_no: 12 }, { ...order, order_no: '12' }],
  [{ order_no: ' ' }, undefined],
  ['A1', undefined],
  [{ order_no: 'A1', club_id: 0, renewal_id: 0, order_price: 'free' }, order],
  [
    { order_no: 'A1', quantity: 1.5, renew_id: 4 },
    { ...order, quantity: '1.5', renewal_id: 4 },
  ],
  [
    { order_no: 'A1', quantity: '2局', club_id: 3 },
    { ...order, quantity: '2局', club_id: 3 },
  ],
])('the data %o is read as %o', (data, payload) =>
  expect(normalizeCsOrderPayload(data)).toEqual(payload),
)

const notice = { from: 't_9000002', to: 't_5', conversationID: 'C2Ct_9000002' }
test.each([
  [{ groupID: 'g1' }, {}, true],
  [{ groupID: 'g2' }, {}, false],
  [{ groupID: 'g2' }, { includeAnyGroup: true }, true],
  [{ groupID: 'g2', from: 't_9000002' }, {}, false],
  [notice, {}, true],
  [notice, { includeSystemNoticeC2c: false }, false],
  [{ from: 't_8', to: 't_5', conversationID: 'C2Ct_8' }, { includeAnyGroup: true }, false],
])('a message %o is in the scope of group g1 and %o: %s', (address, scope, expected) =>
  expect(isCsOrderSignalInScope(message(address), 'g1', scope)).toBe(expected),
)

test.each([
  ['administrator', true],
  ['t_9000002', true],
  ['t_8', false],
  [undefined, false],
])('the word of %s is enough: %s', (from, expected) =>
  expect(isTrustedCsOrderSender(message({ from }))).toBe(expected),
)

test.each([
  [{ buyer_uid: 5 }, { uid: 5 }, true],
  [{ buyer_uid: 6, im_user_id: 'dev_t_5' }, { uid: 5, imUserId: 't_5' }, true],
  [{ buyer_uid: 6, im_user_id: 't_6' }, { uid: 5, imUserId: 't_5' }, false],
  [{ buyer_uid: 0 }, { uid: 0, imUserId: '' }, false],
])('an order for %o is meant for %o: %s', (buyer, self, expected) =>
  expect(isCsOrderForSelf({ ...order, ...buyer }, self)).toBe(expected),
)

test('a signal counts once in ten minutes, for each user and kind', () => {
  const self = { uid: 5, imUserId: 't_5' }
  expect(acceptCsOrderSignalOnce('confirm:A1', self)).toBe(true)
  expect(acceptCsOrderSignalOnce('renew:A1', self)).toBe(true)
  expect(acceptCsOrderSignalOnce('confirm:A1', { imUserId: 't_5' })).toBe(true)
  vi.advanceTimersByTime(599_999)
  expect(acceptCsOrderSignalOnce('confirm:A1', self)).toBe(false)
  vi.advanceTimersByTime(1)
  expect(acceptCsOrderSignalOnce('confirm:A1', self)).toBe(true)
})

test('a released signal counts again, however many came after it', () => {
  const self = { uid: 5 }
  for (let order = 0; order <= 150; order += 1) acceptCsOrderSignalOnce(`confirm:${order}`, self)
  expect(acceptCsOrderSignalOnce('confirm:0', self)).toBe(false)
  releaseCsOrderSignal('confirm:0', self)
  expect(acceptCsOrderSignalOnce('confirm:0', self)).toBe(true)
})
