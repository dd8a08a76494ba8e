import './page/displayMedia'
import './page/drops'
import './page/focus'
import './page/keys'
import './page/title'
import './page/visibility'

export { contextBridge } from './page/contextBridge'
export { ipcRenderer } from './page/ipcRenderer'
