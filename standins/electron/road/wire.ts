/** What a page's bridge script and the desktop process say to each other over the page's socket. */
export type FromPage =
  | Hello
  | { kind: 'invoke'; id: number; channel: string; args: unknown[] }
  | { kind: 'send'; channel: string; args: unknown[]; port?: number }
  | { kind: 'portMessage'; port: number; data: unknown }
  | { kind: 'portClosed'; port: number }
  | { kind: 'key'; key: KeyPress }
  /** The user may have moved, resized, hidden or left the window. */
  | { kind: 'window'; focused: boolean }

export interface Hello {
  kind: 'hello'
  key: string
  /** The clock when the page began. */
  startedAt: number
}

/** Closes the socket of a page that doesn't speak for its window: it needn't try again. */
export const refusedPage = 1008

export type ToPage =
  | { kind: 'push'; channel: string; args: unknown[] }
  | { kind: 'answer'; id: number; value: unknown }
  | { kind: 'refusal'; id: number; error: string }
  | { kind: 'focus'; focused: boolean }

/** Questions for which the page stands still. */
export type Question =
  | { kind: 'sendSync'; channel: string; args: unknown[] }
  /** Answered with true when the page must not see the key. */
  | { kind: 'key'; key: KeyPress }

export interface KeyPress {
  type: 'keyDown' | 'keyUp'
  key: string
  code: string
  control: boolean
  shift: boolean
  alt: boolean
  meta: boolean
  isAutoRepeat: boolean
}

/** Given to the bridge script when it is put into a page; the page itself never sees it. */
export interface WindowLink {
  /** Proves which window a message comes from. */
  key: string
  /** Where pages reach the desktop process. */
  host: string
  /** The origin that the client's own pages have. */
  clientOrigin: string
  /** Whether somebody can see the window. */
  hasDisplay: boolean
  /** Stands in the titles of a client that shares the screen with another. */
  clientName?: string
}

/** On which a page asks what it may capture of the display, and is answered with a picture. */
export const displayMediaChannel = 'electron:display-media'
/** Tells the page that a source has gone, by its id. */
export const displayGoneChannel = 'electron:display-gone'

/** Chromium can't film other windows without asking, so pages get the test picture of the source. */
export interface DisplayPicture {
  sourceId: string
  width: number
  height: number
  /** In 4:2:0, without what moves. */
  still: Uint8Array
  hasSound: boolean
}
