import { expect, test } from 'vitest'
import type { OrderListKind } from '@/client/ordering/domain/orderStatus'
import { companionChatTarget, orderCompanions, orderRowChatTarget } from './chatTargets'
import type { OrderRecord } from './schema'

const detail = { talents: [{ talent_uid: 7, nickname: '辰', avatar: '7.png' }] }

test.each<[OrderListKind, OrderRecord, object | null]>([
  [
    'my-order',
    { chat_uid: 7, im_user_id: 't_9', detail },
    { im_user_id: 't_7', uid: 7, name: '辰' },
  ],
  [
    'my-order',
    { chat_uid: 0, im_uid: '9', chat_nickname: '遥' },
    { im_user_id: 't_9', name: '遥' },
  ],
  ['my-order', { detail }, null],
  ['my-complete', { chat_uid: 7, im_user_id: 'dev_t_7' }, { im_user_id: 'dev_t_7', uid: 7 }],
  ['my-complete', { chat_uid: '7' }, { im_user_id: 't_7', uid: 7 }],
  ['exam-order', { uid: 5, chat_uid: 7 }, { im_user_id: 't_7', uid: 7 }],
  ['examiner-order', { uid: 5, chat_uid: 7 }, { im_user_id: 't_5', uid: 5 }],
  ['exam-order', { uid: 5, im_uid: '9' }, { im_user_id: 't_9' }],
  ['shop-order', { chat_uid: 7 }, null],
])('from %s with %o one writes to %o', (kind, order, target) => {
  const found = orderRowChatTarget(order, kind)
  if (target) expect(found).toMatchObject(target)
  else expect(found).toBeNull()
})

test('a companion is reached by whichever id is known', () => {
  const talents = [{ talent_uid: 7 }, { im_user_id: 'dev_t_8' }, { nickname: '遥' }]
  const targets = orderCompanions({ detail: { talents } }).map(companionChatTarget)
  expect(targets).toMatchObject([{ im_user_id: 't_7', uid: 7 }, { im_user_id: 'dev_t_8' }, null])
})
