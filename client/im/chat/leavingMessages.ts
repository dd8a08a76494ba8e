import { getAppBridge } from '@/client/core/bridge/appBridge'

interface Leaving {
  /** The peer's or the group's. */
  chatId: string
  hasFiles: boolean
  sent: Promise<unknown>
}

/** What has been sent in this window and isn't answered yet, whatever its page shows by now. */
const leaving = new Set<Leaving>()

const leavingFrom = (chatId?: string) =>
  [...leaving].filter((one) => chatId === undefined || one.chatId === chatId)

/**
 * A chat's messages leave one after another, and none overtakes one that is refused: those behind it
 * fail with it. Only words don't wait for files, which may take minutes.
 */
export function sendInTurn<Answer>(
  chatId: string,
  hasFiles: boolean,
  send: () => Promise<Answer>,
): Promise<Answer> {
  const before = leavingFrom(chatId).findLast((one) => one.hasFiles === hasFiles)
  const sent = (before?.sent ?? Promise.resolve()).then(send)
  const own = { chatId, hasFiles, sent }
  leaving.add(own)
  tellDesktop()
  const forget = () => {
    leaving.delete(own)
    tellDesktop()
  }
  sent.then(forget, forget)
  return sent
}

/** It doesn't quit before all has arrived. */
const tellDesktop = () => getAppBridge()?.app.tellSending(isAnyLeaving())

/** From one chat, or from any. */
export const isAnyLeaving = (chatId?: string): boolean => leavingFrom(chatId).length > 0

/** Whether all of them have arrived, once that is known. */
export async function haveAllArrived(chatId?: string): Promise<boolean> {
  const answers = await Promise.allSettled(leavingFrom(chatId).map(({ sent }) => sent))
  return answers.every(({ status }) => status === 'fulfilled')
}
