import type * as Electron from 'electron'
import { system } from './system'

export class ClipboardItem {
  readonly types: string[]

  constructor(readonly contents: Record<string, string | Blob | Promise<string | Blob>>) {
    this.types = Object.keys(contents)
  }
}

/** Holds what the desktop process copies; pages use Chromium's own clipboard. */
export const clipboard: Pick<Electron.Clipboard, 'write'> = {
  async write(items: Electron.ClipboardItem[]): Promise<void> {
    system.clipboard = items
  },
}
