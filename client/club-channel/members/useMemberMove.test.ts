// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { pullUserIntoRoom } from '@/client/core/api/voice'
import { useImStore } from '@/client/core/im/store'
import type { RoomFeed, RoomMemberView } from '@/client/im/model/chatTypes'
import type { VoiceRoomMoveSignal } from '@/client/im/signals/roomCommands'
import { mapChannelGroups } from '@/client/voice/members/channels'
import { setCurrentVoiceRoomSession } from '@/client/voice/session/state'
import { tellWhyLeft } from '@/client/voice/session/tellWhyLeft'
import { voiceRoom } from '@/client/voice/session/testing/voiceRoom'
import { eventually } from '@/standins/eventually'
import { createChannelPage } from '../channelPage'
import type { MemberCapabilities } from '../types'
import { useMemberMove } from './useMemberMove'

vi.mock('@/client/core/api/voice')
vi.mock('@/client/voice/session/tellWhyLeft')

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
  useImStore().setCredential({ user_id: 'dev_t_7', sdk_app_id: 1, user_sig: '' })
})

function openPage() {
  const page = createChannelPage()
  page.roomInfo.value = { room_id: 900 }
  page.channelGroups.value = mapChannelGroups([
    { id: 1, list: [{ id: 31, name: '星港包间', type: 2, room_id: 901, is_private: 1 }] },
  ])
  const openChannel = vi.fn(async () => {})
  const sendVoiceRoomMove = vi.fn(async () => true)
  const move = useMemberMove({
    page,
    feed: { sendVoiceRoomMove } as Partial<RoomFeed> as RoomFeed,
    memberCapabilities: () => ({ moveToChannel: true }) as MemberCapabilities,
    openChannel,
  })
  return { ...move, page, openChannel, sendVoiceRoomMove }
}

const signal: VoiceRoomMoveSignal = {
  room_id: 901,
  channel_id: '31',
  channel_name: '星港包间',
  channel_type: 2,
  locked: true,
  target_im_user_id: 't_7',
  operator_nickname: '管理员',
}

test.each([
  ['obey', { entered: ['31'], asked: false }],
  ['ask', { entered: [], asked: true }],
] as const)('a move to %s: %j', (verdict, { entered, asked }) => {
  const { receiveVoiceRoomMove, openChannel, moveRequest } = openPage()
  receiveVoiceRoomMove(signal, verdict)
  expect(openChannel.mock.calls).toEqual(
    entered.map((id) => [
      expect.objectContaining({ id }),
      expect.objectContaining({ skipPasswordGate: true }),
    ]),
  )
  expect(moveRequest.value !== undefined).toBe(asked)
})

test('whoever shares is asked before he reads that he was moved', async () => {
  const { receiveVoiceRoomMove, openChannel } = openPage()
  openChannel.mockImplementation(async () => {
    expect(tellWhyLeft).not.toHaveBeenCalled()
    setCurrentVoiceRoomSession(voiceRoom({ target: { id: '31', roomId: 901 } }))
  })
  receiveVoiceRoomMove(signal, 'obey')
  await eventually(() => expect(tellWhyLeft).toHaveBeenCalledOnce())
})

test('a question from a room that was left is no question any more', async () => {
  const { receiveVoiceRoomMove, page, moveRequest } = openPage()
  receiveVoiceRoomMove(signal, 'ask')
  page.roomInfo.value = null
  await eventually(() => expect(moveRequest.value).toBeUndefined())
})

test.each([
  [true, 1],
  [false, 0],
])(
  'a locked channel lets the member in: %s, so they are told to come %i times',
  async (isLetIn, times) => {
    const move = openPage()
    vi.mocked(pullUserIntoRoom).mockImplementation(async () => {
      if (!isLetIn) throw new Error('没有权限')
    })
    move.openMoveDialog({ id: '5', uid: 5, name: '小满' } as RoomMemberView)
    await eventually(() => expect(move.moveDialogOpen.value).toBe(true))
    const [channel] = move.page.listedChannels.value
    if (channel) await move.submitMoveToChannel(channel)
    expect(pullUserIntoRoom).toHaveBeenCalledWith({ room_id: 901, target_uid: 5 }, { silent: true })
    expect(move.sendVoiceRoomMove).toHaveBeenCalledTimes(times)
    expect(move.moveDialogOpen.value).toBe(!isLetIn)
  },
)
