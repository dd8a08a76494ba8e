/*
 * Finds the SDK's native module on disk, loads it and builds instances from it. The path is looked
 * up anew for each instance, and the version passed to the constructor comes from the package.json
 * in the same SDK folder. On a Mac the direct callback is requested before the log folder is set.
 * A missing module throws, whereas a log folder that cannot be made costs no more than a warning.
 */
import { existsSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { app } from 'electron'
import { createMainLogger } from '../../utils/mainLogger'
import type { SdkInstance } from './contract'
import { load, nativeDir, nativeModuleName, processorFolder, trtcSdkDir } from './sdkPackage'

const logger = createMainLogger('TRTC')

type TrtcCloudClass = new (options: { jsVersion: string; componentNO: string }) => SdkInstance

/** An installed client on Windows has the module in its resources. */
export function resolveTrtcNativeModulePath(sdkDir: string, platform = process.platform): string {
  const last = join(nativeDir(sdkDir), nativeModuleName)
  const first = {
    win32: app.isPackaged ? join(process.resourcesPath, nativeModuleName) : last,
    darwin: join(nativeDir(sdkDir), processorFolder, nativeModuleName),
  }[platform as string]
  // Platforms without an entry, such as linux, get `last` twice. With win32 and darwin the second
  // place serves when the first is empty.
  const path = [first ?? last, last].find((place) => existsSync(place))
  if (!path) throw new Error(`TRTC 原生模块不存在: ${last}`)
  return path
}

function loadTrtcNativeBinding(): { TrtcCloud: TrtcCloudClass; version: string } {
  const sdkDir = trtcSdkDir()
  const { TrtcCloud } = load(resolveTrtcNativeModulePath(sdkDir))
  return { TrtcCloud, version: load(join(sdkDir, 'package.json')).version }
}

/** A new instance of the SDK, which knows nothing of any other. */
export function createTrtcCloud(): SdkInstance {
  const { TrtcCloud, version } = loadTrtcNativeBinding()
  const cloud = new TrtcCloud({ jsVersion: version, componentNO: '' })
  if (process.platform === 'darwin') {
    const request = { api: 'setDirectCallback', params: { direct_callback: true } }
    cloud.callExperimentalAPI?.(JSON.stringify(request))
  }
  openLog(cloud)
  return cloud
}

/** Where the disk takes no log, people still want to talk. */
function openLog(cloud: SdkInstance): void {
  // A failing mkdirSync ends in the catch, so createTrtcCloud still returns its instance.
  const folder = join(app.getPath('logs'), 'trtc')
  try {
    mkdirSync(folder, { recursive: true })
    cloud.setLogDirPath?.(folder)
  } catch (error) {
    logger.warn('TRTC 日志目录不可用', { folder, error })
  }
}
