import { localSettings } from './platform/localSettings'

// No platform listens here; a test that wants one starts it and lays its settings over these.
Object.assign(globalThis, { lumoraLocalSettings: localSettings('http://127.0.0.1:9') })
