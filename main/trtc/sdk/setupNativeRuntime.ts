import { execFileSync } from 'node:child_process'
import { copyFileSync, existsSync, mkdirSync, readdirSync } from 'node:fs'
import { delimiter, dirname, join, resolve } from 'node:path'
import { app } from 'electron'
import { buildSettings } from '@/shared/buildSettings'
import { nativeDir, nativeModuleName, processorFolder, trtcSdkDir } from './sdkPackage'

/**
 * Puts the realtime SDK's native files where the system looks for them. Never fails: without them the
 * first instance of the SDK says what is missing. The stand-in has none.
 */
export function SetupNativeRuntime(force = false): void {
  if (!buildSettings.trtcSdk) return
  try {
    if (process.platform === 'win32') syncWindowsNativeFiles(trtcSdkDir(), force)
    if (process.platform === 'darwin') syncMacFrameworks(trtcSdkDir(), force)
  } catch {
    // Told by the first instance.
  }
}

/** A client that was never installed gets the files anew at every start. */
const isDevelopmentRun = () => !app.isPackaged

export function syncWindowsNativeFiles(sdkDir: string, force: boolean): void {
  const source = nativeDir(sdkDir)
  const hasSource = existsSync(source)
  putOnPath([...(app.isPackaged ? [process.resourcesPath] : []), ...(hasSource ? [source] : [])])
  if (!hasSource) return

  const target = app.isPackaged ? process.resourcesPath : dirname(process.execPath)
  mkdirSync(target, { recursive: true })
  const isThere = existsSync(join(target, nativeModuleName))
  if (isThere && !force && !isDevelopmentRun()) return
  for (const file of readdirSync(source, { withFileTypes: true })) {
    if (file.isFile()) copyFileSync(join(source, file.name), join(target, file.name))
  }
}

function putOnPath(folders: string[]): void {
  const listed = (process.env.Path ?? '').split(delimiter).filter(Boolean)
  const missing = folders.filter((folder) => !listed.includes(folder))
  if (missing.length > 0) process.env.Path = [...missing, ...listed].join(delimiter)
}

export function syncMacFrameworks(sdkDir: string, force: boolean): void {
  const source = join(sdkDir, 'build/mac-framework', processorFolder)
  const target = resolve(process.execPath, '../../Frameworks')
  if (!existsSync(source) || !existsSync(target)) return
  const isThere = existsSync(join(target, 'TXFFmpeg.framework/TXFFmpeg'))
  if (isThere && !force && !isDevelopmentRun()) return
  execFileSync('rsync', ['-a', `${source}/`, `${target}/`], { stdio: 'pipe' })
}
