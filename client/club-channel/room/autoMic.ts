import { numberOf } from '@/client/core/api/readers'
import { askForSeat } from '@/client/voice/session/micState'
import { isSelfMicOffRoom } from '@/client/voice/session/selfIntent'
import { errorText } from '@/shared/utils/errorText'
import type { ChannelPage } from '../channelPage'
import { logger } from '../log'

function hasFreeMicSeat({ roomInfo, roomMicState }: ChannelPage): boolean {
  const seats = numberOf(roomMicState.value?.max_mic ?? roomInfo.value?.max_mic)
  return (roomMicState.value?.on_mic.length ?? 0) < seats
}

/**
 * Where everybody may sit down, who enters does so at once, unless they stood up there before. The
 * seats have to be read anew afterwards.
 */
export async function autoJoinSelfMicIfAvailable(page: ChannelPage): Promise<void> {
  const roomId = page.activeRoomId.value
  const isFree = page.isVoiceChannel.value && page.activeVoiceMode.value === 'free'
  if (!isFree || page.selfMicJoined.value || isSelfMicOffRoom(roomId) || !hasFreeMicSeat(page)) {
    return
  }
  try {
    await askForSeat(roomId)
  } catch (failure) {
    logger.warn('自动上麦失败', { roomId, error: errorText(failure) })
  }
}
