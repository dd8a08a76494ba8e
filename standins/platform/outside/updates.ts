/*
 * Answers a client that looks for updates: with a YAML manifest, with the bytes of a package or
 * with a download page. What it offers is held in world.offeredUpdate, which updateControl changes
 * and which is read anew for each manifest, so a change shows at the next check. The manifest's
 * hash is taken from the same buffer that the package route sends, which lets a download pass
 * verification unless the offer is "broken".
 */
import { createHash } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import { inc } from 'semver'
import { stringify } from 'yaml'
import packageJson from '@/package.json' with { type: 'json' }
import { type Exchange, send } from '../http'
import type { World } from '../world'
import { page } from './pages'

interface OfferedUpdate {
  /** "missing": the update server has no manifest. */
  version: 'same' | 'newer' | 'missing'
  mandatory: boolean
  /** "elsewhere": at an address that the client's build doesn't allow. */
  package: 'good' | 'broken' | 'slow' | 'elsewhere' | 'none'
}

export const initialUpdate = () => ({
  offeredUpdate: { version: 'same', mandatory: false, package: 'good' } as OfferedUpdate,
})

export const updateControl = (world: World) => ({
  // Merges into the current offer: fields that are left out keep the values of earlier calls.
  update: (offer: Partial<OfferedUpdate>) => {
    Object.assign(world.offeredUpdate, offer)
  },
})

/** Stands for an installer; large enough to show progress. */
const installer = Buffer.alloc(400_000, 'installer ')
const digest = createHash('sha512').update(installer).digest('base64')

const pageNames: Record<string, string> = {
  win32: 'Windows',
  'darwin-arm64': 'macOS（Apple 芯片）',
  'darwin-x64': 'macOS（Intel 芯片）',
}

/** The update server: a manifest for each platform, the packages and the download pages. */
export async function answerUpdates({ response, rest, url }: Exchange, { offeredUpdate }: World) {
  // For any other path platform is undefined. A manifest request under "missing" matches none of
  // the later branches either and ends in the 404.
  const [, platform] = /^(win32|darwin)\.yml$/.exec(rest) ?? []
  const pageName = pageNames[rest.replace('pages/', '')]
  if (platform && offeredUpdate.version !== 'missing') {
    send(
      response,
      200,
      'text/yaml; charset=utf-8',
      stringify(manifest(platform, url, offeredUpdate)),
    )
  } else if (pageName) {
    page(response, '下载客户端', `<p>${pageName}安装包</p><a class="button" href="#">立即下载</a>`)
  } else if (rest.startsWith('packages/')) {
    response.writeHead(200, {
      'content-type': 'application/octet-stream',
      'content-length': installer.length,
    })
    // Sends 20 chunks of 20,000 bytes. "slow" waits a second before each, so the download takes
    // about 20 seconds. The length is announced up front, which lets a client work out its
    // progress.
    for (let start = 0; start < installer.length; start += 20_000) {
      if (offeredUpdate.package === 'slow') await wait(1000)
      response.write(installer.subarray(start, start + 20_000))
    }
    response.end()
  } else send(response, 404, 'text/plain', '')
}

function manifest(platform: string, { origin }: URL, update: OfferedUpdate) {
  const folder = update.package === 'elsewhere' ? 'files' : 'updates/packages'
  const current = packageJson.version
  const ending = platform === 'win32' ? 'exe' : 'dmg'
  // A client on a developer's Linux reads the Windows manifest too.
  const systems = platform === 'win32' ? ['win32', 'linux'] : [platform]
  // "newer" raises the minor version, as from 1.4.2 to 1.5.0. The Windows manifest lists four
  // packages, two systems by two architectures, and a macOS one lists two. "broken" lowercases the
  // Base64 digest, which keeps its length but no longer fits the bytes.
  return {
    version: update.version === 'newer' ? inc(current, 'minor') : current,
    releaseDate: '2026-01-01 12:00:00',
    releaseNotes: ['语音房切换更快', '消息窗口支持置顶会话', '修复了若干已知问题'],
    mandatory: update.mandatory,
    packages:
      update.package === 'none'
        ? []
        : systems.flatMap((system) =>
            ['x64', 'arm64'].map((arch) => ({
              platform: system,
              arch,
              url: `${origin}/${folder}/lumora-${platform}-${arch}.${ending}`,
              sha512: update.package === 'broken' ? digest.toLowerCase() : digest,
            })),
          ),
  }
}
