import { BrowserWindow } from './browserWindow'
import { clipboard } from './clipboard'
import { pressShortcut } from './globalShortcut'
import { lastNotification } from './notification'
import { system } from './system'
import { trays } from './tray'

const tray = () => [...trays][0]
const windowAt = (route: string) =>
  BrowserWindow.getAllWindows().find(({ webContents }) => webContents.getURL().includes(route))

/** What the user sees and does outside of the client's pages, for journeys through the client. */
export const hands = {
  pressShortcut,
  clickTray: () => tray()?.emit('click'),
  chooseInTray: (label: string) => {
    const item = tray()?.menu?.items.find((one) => one.label === label)
    item?.click?.({} as never, undefined, {} as never)
  },
  clickNotification: () => lastNotification?.emit('click', {}),
  /** By the window's own frame, the task bar or the keyboard; no page hears of it beforehand. */
  closeWindow: (route: string) => windowAt(route)?.close(),
  answerDialog: (answer: (typeof system.dialogAnswers)[number]) =>
    void system.dialogAnswers.push(answer),

  lookAtWindow: (route: string) => {
    const window = windowAt(route)
    return (
      window && {
        bounds: window.getBounds(),
        visible: window.isVisible(),
        focused: window.isFocused(),
        ...window.traits,
      }
    )
  },
  lookAtClipboard: async () => {
    const [item] = await clipboard.read()
    const picture = await item?.getType('image/png')
    return picture && new Uint8Array(await picture.arrayBuffer())
  },
  lookAtSystem: () => ({ opened: system.opened, notifications: system.notifications }),
}

type Act = (...args: unknown[]) => unknown

/** Whoever has started the client as a child process acts by messages. */
process.on(
  'message',
  async ({ id, act, args }: { id: number; act: keyof typeof hands; args: [] }) => {
    const answer = await (hands[act] as Act)(...args)
    process.send?.({ id, answer })
  },
)
