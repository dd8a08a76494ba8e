/*
 * Checks which chat is opened when callers know only some of the ids.
 */
import { expect, test } from 'vitest'
import { normalizeMessageChatTarget } from './messageChatTarget'

// toEqual passes over undefined fields, so rows needn't list a missing name or avatar. "GROUP"
// alone leaves no group id, and the user counts.
test.each([
  [undefined, null],
  [{ im_user_id: ' ' }, null],
  [
    { kind: 'system', im_user_id: 't_9' },
    { kind: 'system', im_user_id: 't_9', name: '系统通知' },
  ],
  [{ kind: 'system' }, null],
  [
    { im_user_id: ' t_1 ', name: ' ', uid: 1 },
    { kind: 'user', im_user_id: 't_1', uid: 1 },
  ],
  [
    { im_user_id: 't_1', im_group_id: 'group7' },
    { kind: 'group', im_group_id: '7' },
  ],
  [
    { im_user_id: 't_1', im_group_id: 'GROUP' },
    { kind: 'user', im_user_id: 't_1' },
  ],
] as const)('%o opens %o', (target, chat) =>
  expect(normalizeMessageChatTarget(target)).toEqual(chat),
)
