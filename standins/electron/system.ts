import type * as Electron from 'electron'

/** The machine's own, for the client can be told that it runs on another. */
export const realPlatform = process.platform

export interface Display {
  id: number
  bounds: Electron.Rectangle
  workArea: Electron.Rectangle
  scaleFactor: number
}

const wholeScreen = { x: 0, y: 0, width: 1920, height: 1080 }

/** The window of another program. */
interface ForeignWindow {
  name: string
  width: number
  height: number
  minimized?: boolean
}

/**
 * The machine around the client: what a developer's machine can't show is kept here, for tests to
 * set beforehand and to look at afterwards.
 */
export const system = {
  /** Only an installed client looks for updates. */
  packaged: process.env.LUMORA_PACKAGED === '1',
  /** The first one is the primary display. Chromium tells the real ones when windows can be seen. */
  displays: [{ id: 1, bounds: wholeScreen, workArea: wholeScreen, scaleFactor: 1 }] as Display[],
  /** What else there is to share. */
  foreignWindows: [
    { name: '王者峡谷', width: 1920, height: 1080 },
    { name: '雷霆战场 - 训练场', width: 1600, height: 900 },
    { name: '复盘笔记 第三局 中路支援时机与视野.docx', width: 900, height: 1100 },
    { name: '荒野筑城', width: 1280, height: 720, minimized: true },
    { name: '云屿电台 - 正在播放', width: 1024, height: 640 },
    { name: '相册', width: 1200, height: 900 },
  ] as ForeignWindow[],
  /** Whether what the system plays can be captured with the display. */
  hasSound: true,
  /** Answers for the next file dialogs; without one the proposed place is taken. */
  dialogAnswers: [] as Array<{ canceled?: boolean; path?: string }>,
  /** Key combinations that another program holds. */
  takenShortcuts: new Set<string>(),
  /** What was handed to the system: addresses, files and folders. */
  opened: [] as string[],
  /** The name under which Windows knows the client. */
  userModelId: '',
  notifications: [] as Array<{ title: string; body: string }>,
}
