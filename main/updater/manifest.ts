import { net } from 'electron'
import semver from 'semver'
import { parse } from 'yaml'
import { z } from 'zod'

const updatePackage = z.object({
  /** Both as the running process names them, such as "win32" and "x64". */
  platform: z.string(),
  arch: z.string(),
  url: z.string(),
  /** Base64; a package without one is never opened. */
  sha512: z.string().optional(),
})

const updateManifest = z.object({
  version: z.string().refine((text) => semver.valid(text)),
  releaseDate: z.string().optional(),
  releaseNotes: z
    .union([z.string(), z.array(z.string()).transform((notes) => notes.join('\n'))])
    .optional(),
  mandatory: z.boolean().default(false),
  packages: z.array(updatePackage).default([]),
})

export type UpdatePackage = z.infer<typeof updatePackage>
export type UpdateManifest = z.infer<typeof updateManifest>

/** The sign-in window waits for the answer before it shows itself. */
const longestWait = 3_000

export async function fetchManifest(address: string): Promise<UpdateManifest> {
  const signal = AbortSignal.timeout(longestWait)
  const response = await net.fetch(address, { signal, cache: 'no-cache' }).catch(failUnreached)
  if (!response.ok) throw new Error(`更新清单获取失败：${response.status}`)
  return readManifest(await response.text().catch(failUnreached))
}

function failUnreached(cause: unknown): never {
  throw new Error('无法连接更新服务器，请检查网络连接', { cause })
}

function readManifest(text: string): UpdateManifest {
  try {
    return updateManifest.parse(parse(text))
  } catch (cause) {
    throw new Error('更新清单无效', { cause })
  }
}

/** Builds of one version are the same to the user, whatever their date or commit. */
export const isNewer = (manifest: UpdateManifest, version: string): boolean =>
  semver.gt(manifest.version, version)
