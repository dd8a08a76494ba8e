export { contextBridge } from './page/contextBridge'
export { ipcRenderer } from './page/ipcRenderer'

import './page/keys'
import './page/focus'
