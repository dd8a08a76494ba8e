import type { BrowserWindow } from 'electron'
import { openClientPage } from './clientWindow'
import { windowOptions } from './windowOptions'

/** Never shown: its page holds the client's one connection to the messaging service. */
export function buildImHostWindow(): BrowserWindow {
  const options = windowOptions('imHost', {
    width: 1,
    height: 1,
    skipTaskbar: true,
    focusable: false,
  })
  return openClientPage(options, '/im-host')
}
