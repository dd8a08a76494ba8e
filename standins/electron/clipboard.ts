import type * as Electron from 'electron'
import { system } from './system'

type Content = string | Blob

export class ClipboardItem {
  readonly types: string[]

  constructor(private readonly contents: Record<string, Content | Promise<Content>>) {
    this.types = Object.keys(contents)
  }

  async getType(type: string): Promise<Blob> {
    const content = await this.contents[type]
    if (content === undefined) throw new Error(`The type '${type}' was not found`)
    return content instanceof Blob ? content : new Blob([content], { type })
  }
}

const plainText = 'text/plain'

/** Holds what the desktop process copies; pages use Chromium's own clipboard. */
export const clipboard: Pick<
  Electron.Clipboard,
  'clear' | 'has' | 'read' | 'readText' | 'write' | 'writeText'
> = {
  async write(items: Electron.ClipboardItem[]): Promise<void> {
    system.clipboard = items
  },
  read: async () => system.clipboard,
  writeText: (text: string) =>
    clipboard.write([
      new ClipboardItem({ [plainText]: text }) as unknown as Electron.ClipboardItem,
    ]),
  async readText(): Promise<string> {
    const item = system.clipboard.find(({ types }) => types.includes(plainText))
    return item ? (await item.getType(plainText)).text() : ''
  },
  has: async (type: string) => system.clipboard.some(({ types }) => types.includes(type)),
  clear(): void {
    system.clipboard = []
  },
}
