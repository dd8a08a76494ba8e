import { localSettings } from '../platform/localSettings'
import '../screenshot/offer'
import { app } from './app'
import { chromium } from './chromium/chromium'
import { serveControl } from './controlServer'

// The client's modules read their settings as they load.
const platform = process.env.LUMORA_PLATFORM ?? 'http://127.0.0.1:9'
Object.assign(globalThis, { lumoraLocalSettings: localSettings(platform) })

// Half of the client's rules look at the system's name, and this machine has only one.
const { LUMORA_SYSTEM: system } = process.env
if (system) Object.defineProperty(process, 'platform', { value: system })

// Chromium takes longer to start than they take to load.
if (app.requestSingleInstanceLock()) {
  chromium.start()
  serveControl()
} else {
  console.error('This client is running already; its window comes forward.')
}

await import('@/main/index')
