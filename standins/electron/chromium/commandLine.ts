import type * as Electron from 'electron'

const unwanted = [
  // Pages go on working while the user plays in front of them.
  'UseEcoQoSForBackgroundProcess',
  // With it, every window compiles all its scripts anew instead of taking what is kept of them.
  'BackgroundResourceFetch',
  // Services of a browser that the client isn't; some of them cost a process of their own.
  'LocalNetworkAccessChecks',
  'MediaRouter',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  'WebUIOmniboxPopup',
]

/**
 * The switches of the page runtime. Chromium starts while the desktop process still loads, so what
 * the windows need from their first moment stands here already.
 */
const switches = new Map<string, string>([
  ['disable-background-timer-throttling', ''],
  ['disable-renderer-backgrounding', ''],
  ['disable-backgrounding-occluded-windows', ''],
  ['disable-features', unwanted.join()],
  ['autoplay-policy', 'no-user-gesture-required'],
  ['disable-popup-blocking', ''],
  ['disable-background-networking', ''],
  ['disable-component-update', ''],
  ['disable-default-apps', ''],
  ['disable-extensions', ''],
  ['disable-quic', ''],
  ['disable-sync', ''],
  ['no-default-browser-check', ''],
  ['no-first-run', ''],
  ['password-store', 'basic'],
  ['use-mock-keychain', ''],
  // Keeps the bar away that warns of switches for tests.
  ['test-type', ''],
])
// Chromium's sandbox refuses to work for root.
if (process.getuid?.() === 0) switches.set('no-sandbox', '')

let inForce = false

export function switchArguments(): string[] {
  inForce = true
  return [...switches].map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`))
}

export const commandLine: Pick<
  Electron.CommandLine,
  'appendSwitch' | 'hasSwitch' | 'getSwitchValue'
> = {
  /** Without effect once Chromium runs: what is read back is what holds. */
  appendSwitch(name, value = '') {
    if (!inForce) switches.set(name, value)
  },
  hasSwitch: (name) => switches.has(name),
  getSwitchValue: (name) => switches.get(name) ?? '',
}
