/*
 * Locates a Chromium-family browser on this machine and answers its path, or undefined when there
 * is none. A path in LUMORA_CHROMIUM settles the matter alone; otherwise the folders of PATH are
 * tried before the platform's usual places, and the first candidate that passes isProgram wins.
 */
import { accessSync, constants, statSync } from 'node:fs'
import { homedir } from 'node:os'
import { delimiter, join } from 'node:path'

const names = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'chrome']

const { env, platform } = process
const usualPlaces = {
  linux: [
    '/usr/bin/chromium',
    '/usr/lib/chromium/chromium',
    '/snap/bin/chromium',
    '/opt/google/chrome/chrome',
  ],
  darwin: ['/Applications', join(homedir(), 'Applications')].flatMap((folder) => [
    join(folder, 'Chromium.app/Contents/MacOS/Chromium'),
    join(folder, 'Google Chrome.app/Contents/MacOS/Google Chrome'),
    join(folder, 'Microsoft Edge.app/Contents/MacOS/Microsoft Edge'),
  ]),
  win32: [env.LOCALAPPDATA, env.PROGRAMFILES, env['PROGRAMFILES(X86)']]
    .filter(Boolean)
    .flatMap((folder) => [
      join(folder, 'Chromium/Application/chrome.exe'),
      join(folder, 'Google/Chrome/Application/chrome.exe'),
      join(folder, 'Microsoft/Edge/Application/msedge.exe'),
    ]),
}

/** The Chromium that shows the windows: the one named by LUMORA_CHROMIUM, else one that is found. */
export function findChromium() {
  const chosen = env.LUMORA_CHROMIUM
  // A chosen path that is no program gives undefined; the search below does not step in.
  if (chosen) return isProgram(chosen) ? chosen : undefined

  const suffix = platform === 'win32' ? '.exe' : ''
  const folders = (env.PATH ?? '').split(delimiter).filter(Boolean)
  // The name outranks the folder: with PATH /a:/b, /b/chromium is tried before /a/google-chrome.
  const onPath = names.flatMap((name) => folders.map((folder) => join(folder, name + suffix)))
  return [...onPath, ...(usualPlaces[platform] ?? [])].find(isProgram)
}

function isProgram(path) {
  try {
    // Throws for a missing file; folders can pass it too, hence isFile.
    accessSync(path, constants.X_OK)
    return statSync(path).isFile()
  } catch {
    return false
  }
}
