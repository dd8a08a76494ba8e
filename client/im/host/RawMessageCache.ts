import { imMessageIdOf, normalizeImMessage } from '@/client/core/im/messages'

const limit = 500

/** The SDK's own message objects: only with one of them can a message be recalled. */
export class RawMessageCache {
  private readonly messages = new Map<string, object>()

  add(message: object): void {
    const id = imMessageIdOf(normalizeImMessage(message))
    if (!id) return
    this.messages.set(id, message)
    const [oldest] = this.messages.keys()
    if (this.messages.size > limit && oldest) this.messages.delete(oldest)
  }

  get(id: string): object | undefined {
    return this.messages.get(id)
  }

  delete(id: string): void {
    this.messages.delete(id)
  }

  clear(): void {
    this.messages.clear()
  }
}
