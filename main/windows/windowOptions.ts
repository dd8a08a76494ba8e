/*
 * Builds the constructor options of the client's windows in layers: page settings inside general
 * window options, inside a frameless or a transparent look. At each layer the caller's own values
 * are spread last and win.
 */
import { app, type BrowserWindowConstructorOptions, type WebPreferences } from 'electron'
import { type WindowRole, windowRoleArgument } from '@/shared/windowRole'
import { bridgeScriptPath } from '../utils/appPaths'

type Options = BrowserWindowConstructorOptions

const title = '澄野'
/**
 * Negative coordinates put the macOS window buttons outside the window's visible area.
 */
const hiddenWindowButtons = { x: -100, y: -100 }

/** How every page runs, whichever window it is in. */
export const pageSettings = (role: WindowRole, own?: WebPreferences): WebPreferences => ({
  preload: bridgeScriptPath(),
  contextIsolation: true,
  nodeIntegration: false,
  sandbox: false,
  devTools: !app.isPackaged,
  backgroundThrottling: false,
  spellcheck: false,
  additionalArguments: [`${windowRoleArgument}${role}`],
  ...own,
})

/**
 * `webPreferences` comes after the spread, so a caller's own are merged into the page settings and
 * don't replace them whole.
 */
export const windowOptions = (role: WindowRole, own: Options): Options => ({
  show: false,
  title,
  ...own,
  webPreferences: pageSettings(role, own.webPreferences),
})

/**
 * On other platforms the condition is false, and spreading false adds nothing.
 */
const withoutFrame = (platform: NodeJS.Platform): Options => ({
  frame: false,
  titleBarStyle: 'hidden',
  ...(platform === 'darwin' && { trafficLightPosition: hiddenWindowButtons }),
})

/** A window that draws its own title bar. */
export const framelessOptions = (
  role: WindowRole,
  platform: NodeJS.Platform,
  own: Options,
): Options =>
  windowOptions(role, {
    ...withoutFrame(platform),
    ...(platform === 'win32' && { roundedCorners: true, thickFrame: true }),
    backgroundColor: '#121212',
    ...own,
  })

export const transparentOptions = (
  role: WindowRole,
  platform: NodeJS.Platform,
  own: Options,
): Options =>
  windowOptions(role, {
    ...withoutFrame(platform),
    transparent: true,
    hasShadow: false,
    backgroundColor: '#00000000',
    ...own,
  })
