import { app, type BrowserWindowConstructorOptions, type WebPreferences } from 'electron'
import { type WindowRole, windowRoleArgument } from '../../shared/windowRole'
import { bridgeScriptPath } from '../utils/appPaths'

type Options = BrowserWindowConstructorOptions

const title = '澄野'
const hiddenWindowButtons = { x: -100, y: -100 }

/** How every page runs, whichever window it is in. */
export const pageSettings = (role: WindowRole, own?: WebPreferences): WebPreferences => ({
  preload: bridgeScriptPath(),
  contextIsolation: true,
  nodeIntegration: false,
  sandbox: false,
  devTools: !app.isPackaged,
  backgroundThrottling: false,
  additionalArguments: [`${windowRoleArgument}${role}`],
  ...own,
})

/** A window that draws its own title bar. */
export const framelessOptions = (
  role: WindowRole,
  platform: NodeJS.Platform,
  own: Options,
): Options => ({
  frame: false,
  titleBarStyle: 'hidden',
  ...(platform === 'darwin' && { trafficLightPosition: hiddenWindowButtons }),
  ...(platform === 'win32' && { roundedCorners: true, thickFrame: true }),
  show: false,
  backgroundColor: '#121212',
  title,
  ...own,
  webPreferences: pageSettings(role, own.webPreferences),
})

export const transparentOptions = (
  role: WindowRole,
  platform: NodeJS.Platform,
  own: Options,
): Options => ({
  transparent: true,
  frame: false,
  titleBarStyle: 'hidden',
  ...(platform === 'darwin' && { trafficLightPosition: hiddenWindowButtons }),
  hasShadow: false,
  backgroundColor: '#00000000',
  show: false,
  title,
  ...own,
  webPreferences: pageSettings(role, own.webPreferences),
})

export const hiddenOptions = (role: WindowRole, own: Options): Options => ({
  show: false,
  ...own,
  webPreferences: pageSettings(role, own.webPreferences),
})

export const webOptions = (own: Options): Options => ({
  show: false,
  title,
  ...own,
  webPreferences: pageSettings('web', own.webPreferences),
})
