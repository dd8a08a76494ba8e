import { app } from 'electron'

/** The name under which macOS lists the client among the programs that ask for a permission. */
export const listedAppName = (): string => (app.isPackaged ? app.getName() : 'Electron')
