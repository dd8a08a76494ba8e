// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { rowsOf } from '@/client/core/api/readers'
import { getVoiceRoomMembers } from '@/client/core/api/voice'
import { normalizeRoomMember } from '@/client/core/api/voiceRecords'
import { showToast } from '@/client/core/http/toast'
import { usePreferences } from '@/client/core/preferences/preferences'
import type { RoomFeed } from '@/client/im/model/chatTypes'
import { placeholderChannel } from '@/client/voice/members/channels'
import { setCurrentVoiceRoomSession } from '@/client/voice/session/state'
import { voiceRoom } from '@/client/voice/session/testing/voiceRoom'
import { createChannelPage } from '../channelPage'
import { useChannelMembers } from './useChannelMembers'

vi.mock('@/client/core/api/voice')
vi.mock('@/client/core/http/toast')

beforeEach(() => setActivePinia(createPinia()))

const listing = (...uids: number[]) => ({
  list: rowsOf(
    uids.map((uid) => ({ uid })),
    normalizeRoomMember,
  ),
})

function openPage() {
  const page = createChannelPage()
  function hold(roomId: number) {
    const target = { id: String(roomId), roomId }
    page.enteredChannel.value = placeholderChannel(target)
    page.roomInfo.value = {}
    setCurrentVoiceRoomSession(voiceRoom({ target }))
  }
  const members = useChannelMembers({
    page,
    getFeed: () => ({ applyResolvedChatBubbles() {} }) as RoomFeed,
    isSelf: ({ id }) => id === '7',
    isMemberHeard: () => true,
    isRemoteMicMuted: ({ id }) => id === '6',
    pushMembers() {},
  })
  return { ...members, page, hold, ids: () => page.members.value.map(({ id }) => id) }
}

test('members that are told too late stay out of the next room', async () => {
  const { hold, loadMembers, ids, membersLoading } = openPage()
  let answerFirst = (_answer: ReturnType<typeof listing>) => {}
  vi.mocked(getVoiceRoomMembers)
    .mockReturnValueOnce(
      new Promise((resolve) => {
        answerFirst = resolve
      }),
    )
    .mockResolvedValueOnce(listing(5, 6))
  hold(900)
  const first = loadMembers(900)
  hold(901)
  answerFirst(listing(1))
  await first
  expect(ids()).toEqual([])

  await loadMembers(901)
  expect(ids()).toEqual(['5', '6'])
  expect(membersLoading.value).toBe(false)
})

test('members that can’t be read are read again, and the user is told once', async () => {
  vi.useFakeTimers()
  const { hold, loadMembers, ids } = openPage()
  vi.mocked(getVoiceRoomMembers)
    .mockRejectedValueOnce(new Error('网络异常'))
    .mockRejectedValueOnce(new Error('网络异常'))
    .mockResolvedValueOnce(listing(5, 6))
  hold(900)
  await loadMembers(900)
  await vi.advanceTimersByTimeAsync(15_000)
  vi.useRealTimers()
  expect(ids()).toEqual(['5', '6'])
  expect(showToast).toHaveBeenCalledOnce()
})

test.each([
  [{ micEnabled: true }, ['5', '7']],
  [{ micEnabled: false, systemLoopback: false }, ['5']],
  [{ micEnabled: false, systemLoopback: true }, ['5', '7']],
])(
  'when all are heard, one is muted and the user has %j, those speak: %j',
  async (voice, speaking) => {
    const { hold, loadMembers, decoratedMembers } = openPage()
    vi.mocked(getVoiceRoomMembers).mockResolvedValueOnce(listing(5, 6, 7))
    usePreferences().patch({ voice }, { skipPersist: true, skipVoiceApply: true })
    hold(900)
    await loadMembers(900)
    const shown = decoratedMembers.value.filter((member) => member.speaking)
    expect(shown.map(({ id }) => id)).toEqual(speaking)
  },
)
