import { contextBridge, ipcRenderer } from 'electron'

/** The bridge script of the contract tests: it hands the page the framework's own functions. */
contextBridge.exposeInMainWorld('ipc', ipcRenderer)
contextBridge.exposeInMainWorld('startArguments', process.argv)
