// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import { useImStore } from '@/client/core/im/store'
import {
  clearPendingScreenShare,
  setPendingScreenShare,
} from '@/client/voice/handoff/screenShareExit'
import type { ScreenShareState } from '@/shared/ipc/TrtcIpc'
import type { ScreenSharePopupPayload } from '@/shared/ipc/WindowIpc'
import { toScreenPackageInfo } from '../api/records'
import * as api from '../api/screenShareApi'
import { followShareSignal } from './shareWithoutPage'

vi.mock('../api/screenShareApi')
vi.mock('@/client/core/http/toast')

const [me, anna] = ['t_7', 't_1']
const server = 'administrator'
let done: string[]

beforeEach(() => {
  setActivePinia(createPinia())
  useImStore().setCredential({ user_id: me, sdk_app_id: 1, user_sig: '' })
  clearPendingScreenShare()
  setPendingScreenShare('mine', 900)
  done = []
  const say = (text: string) => async () => void done.push(text)
  vi.mocked(api.stopScreenShareSession).mockImplementation(say('tells the server'))
  vi.mocked(api.heartbeatScreenShare).mockImplementation(say('renews') as never)
  vi.mocked(showToast).mockImplementation((text) => void done.push(text))
  installFakeAppBridge({
    trtc: {
      getScreenShareState: async () => ({ local: true, phase: 'sharing' }) as ScreenShareState,
      releaseScreenShareRoom: say('stops') as never,
    },
    window: {
      getScreenSharePopupState: async () => ({
        open: true,
        payload: { userId: anna } as ScreenSharePopupPayload,
      }),
      closeScreenSharePopup: say('closes the window') as never,
    },
  })
})

const warning = '屏幕共享本次共享时长即将用尽，约 1 分钟后自动结束'

test.each([
  [
    'share_force_offline',
    { target_im_user_id: me },
    server,
    ['stops', 'tells the server', '管理员已结束您的屏幕共享'],
  ],
  ['share_close', { im_user_id: me }, server, ['stops', '屏幕共享已结束']],
  ['share_close', { im_user_id: me }, anna, []],
  ['share_close', { im_user_id: me, session_id: 'older' }, server, []],
  ['expire_warn', { im_user_id: me, expire_in: 60 }, server, [warning]],
  ['expire_warn', { im_user_id: me, expire_in: 60, package_type: 2 }, server, ['renews']],
  ['share_stop', { im_user_id: anna }, anna, ['closes the window']],
  ['share_stop', { im_user_id: 't_2' }, 't_2', []],
])('on other pages "%s" about %o from %s does this: %o', async (event, data, sender, deeds) => {
  const { package_type = 1 } = data as { package_type?: number }
  vi.mocked(api.getScreenPackageInfo).mockResolvedValue(toScreenPackageInfo({ package_type }))
  await followShareSignal({ event: `screen_${event}`, data, sender })
  expect(done).toEqual(deeds)
})
