import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { buildSettings } from '@/shared/buildSettings'

/** Takes modules in when they are wanted, the SDK's native one too. */
export const load = createRequire(import.meta.url)

const { trtcSdk } = buildSettings

/** The folder of the installed package. The stand-in's is built beside the desktop process. */
export const trtcSdkDir = (): string =>
  trtcSdk
    ? dirname(load.resolve(`${trtcSdk.package}/package.json`))
    : join(import.meta.dirname, '../trtc-sdk')

export const nativeDir = (sdkDir: string): string => join(sdkDir, 'build/Release')

export const nativeModuleName = trtcSdk?.nativeModule ?? 'trtc.cjs'

/** The module with the SDK's classes of call parameters. */
export const defineTypesName = trtcSdk?.defineTypes ?? 'defineTypes.cjs'

/** Some files lie in a folder that is named after the processor. */
export const processorFolder = process.arch === 'arm64' ? 'arm64' : 'x64'
