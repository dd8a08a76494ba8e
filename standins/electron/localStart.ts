import { localSettings } from '../platform/localSettings'

// The client's modules read their settings as they load.
const platform = process.env.LUMORA_PLATFORM ?? 'http://127.0.0.1:9'
Object.assign(globalThis, { lumoraLocalSettings: localSettings(platform) })
