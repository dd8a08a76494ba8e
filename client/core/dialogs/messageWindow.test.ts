import { expect, test, vi } from 'vitest'
import { showToast } from '../http/toast'
import { ensureImLogin } from '../im/client'
import { openMessageWindowFor, toMessageChatTarget } from './messageWindow'

vi.mock('../http/toast')
vi.mock('../im/client')

test.each([
  [undefined, undefined],
  [{ im_user_id: ' ' }, undefined],
  [
    { kind: 'system', im_user_id: 't_9' },
    { kind: 'system', im_user_id: 't_9', name: '系统通知' },
  ],
  [{ kind: 'system' }, undefined],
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
] as const)('%o opens %o', (target, chat) => expect(toMessageChatTarget(target)).toEqual(chat))

test('a relay that fails is told in words for the user', async () => {
  const failure = new Error("Error invoking remote method 'im:request': Error: IM 请求超时")
  vi.mocked(ensureImLogin).mockRejectedValue(failure)
  openMessageWindowFor()
  await vi.waitFor(() =>
    expect(showToast).toHaveBeenCalledWith('消息服务异常，请稍后重试', 'error'),
  )
})
