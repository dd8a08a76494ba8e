import './page/displayMedia'
import './page/focus'
import './page/keys'

export { contextBridge } from './page/contextBridge'
export { ipcRenderer } from './page/ipcRenderer'
