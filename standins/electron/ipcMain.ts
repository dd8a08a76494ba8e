/*
 * Connects the channels that pages call with the functions that answer them. `handle` and
 * `answerInvoke` share one map, while ordinary messages travel as events of the emitter.
 */
import { EventEmitter } from 'node:events'

type Handler = (event: object, ...args: unknown[]) => unknown

const handlers = new Map<string, Handler>()

class IpcMain extends EventEmitter {
  handle(channel: string, handler: Handler): void {
    // A second handler is refused, so the first one stays in force.
    if (handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`)
    }
    handlers.set(channel, handler)
  }
}

export const ipcMain = new IpcMain()

/** Answers a page's call; rejects when nobody handles the channel. */
export async function answerInvoke(
  channel: string,
  event: object,
  args: unknown[],
): Promise<unknown> {
  const handler = handlers.get(channel)
  if (!handler) throw new Error(`No handler registered for '${channel}'`)
  return handler(event, ...args)
}
