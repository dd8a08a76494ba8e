import { readText } from '@/client/core/api/readers'
import { onImMessagesReceived } from '@/client/core/im/events'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { createLogger, logError } from '@/client/core/log/logger'
import { type GiftSendPayload, giftOfRoomSignal, parseGiftNotice } from '@/client/im/signals/gifts'
import { parseVoiceRoomUpdate } from '@/client/im/signals/roomUpdate'
import { isServerWordOnGifts } from '@/client/im/signals/senderRules'

export interface GiftSentEvent {
  payload: GiftSendPayload
  /** Else its giver tells of it, who may claim anything of the gift. */
  fromServer?: boolean
  seq?: string
  /** Seconds since the epoch. */
  ts?: number
  /** The messaging group of the room; a gift outside of rooms has none. */
  groupId?: string
}

type Listener = (event: GiftSentEvent) => void

const logger = createLogger('礼物通知')
const listeners = new Set<Listener>()
let watching = false

/** Answers how to stop listening. */
export function onGiftSent(listener: Listener): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

/** Tells this page of every gift, from the signals of its rooms and the platform's notices. */
export function startGiftSendWatcher(): void {
  if (watching) return
  watching = true
  onImMessagesReceived((messages) => {
    for (const event of messages.map(giftSentIn)) if (event) tell(event)
  })
}

function giftSentIn(message: NormalizedImMessage): GiftSentEvent | undefined {
  const { groupID, conversationID = '', sequence, time } = message
  const groupId = readText(groupID) ?? /^GROUP(.+)/.exec(conversationID)?.[1]
  const signal = parseVoiceRoomUpdate(message)
  const sent = signal && giftOfRoomSignal(signal)
  if (sent) {
    const fromServer = isServerWordOnGifts(signal.sender)
    return { payload: sent, fromServer, seq: signal.seq, ts: signal.ts, groupId }
  }
  const noticed = parseGiftNotice(message)
  return (
    noticed && {
      payload: noticed,
      fromServer: true,
      seq: sequence?.toString(),
      ts: time,
      groupId,
    }
  )
}

function tell(event: GiftSentEvent): void {
  for (const listener of [...listeners]) {
    try {
      listener(event)
    } catch (failure) {
      logError(logger, failure, { action: 'onGiftSent' })
    }
  }
}
