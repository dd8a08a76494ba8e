/**
 * Exports three plain objects that have no members of their own.
 */
export const app = {}
export const ipcMain = {}
export const BrowserWindow = {}
