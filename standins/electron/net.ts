import type * as Electron from 'electron'
import { app } from './app'

/** By Node's own network, which knows neither the system's proxy nor its certificates. */
export const net: Pick<Electron.Net, 'fetch'> = {
  async fetch(...request) {
    if (!app.isReady()) throw new Error('Nothing can be fetched before the app is ready')
    return fetch(...request)
  },
}
