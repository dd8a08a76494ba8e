import { readFileSync } from 'node:fs'
import { blankPage } from '../chromium/targets'
import type { WindowLink } from './wire'

/**
 * Puts the bridge script of a window into a closure, where it finds what the framework would give
 * it: its start arguments, its way to the desktop process and the client's settings. Of these the
 * page gets the settings, and only when it is one of the client's own.
 */
export function bridgeScript(preload: string, link: WindowLink, startArguments: string[]): string {
  const runtime = { argv: ['electron', ...startArguments], platform: process.platform, env: {} }
  const settings = (globalThis as { lumoraLocalSettings?: unknown }).lumoraLocalSettings
  const given = [link, runtime, settings ?? null].map((value) => JSON.stringify(value)).join(',')
  const blank = JSON.stringify(['about:blank', blankPage])
  return `((windowLink, process, lumoraLocalSettings) => {
if (window !== window.parent || ${blank}.includes(location.href)) return;
if (location.origin === windowLink.clientOrigin) globalThis.lumoraLocalSettings = lumoraLocalSettings;
${readFileSync(preload, 'utf8')}
})(${given})`
}
