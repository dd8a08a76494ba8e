import { execFileSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join, resolve } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { build, runnerImport } from 'vite'
import { buildBridgeScript } from './buildBridgeScript.mjs'
import { contentSecurityPolicy } from './contentSecurityPolicy.mjs'
import { giveUp, root } from './setup.mjs'

const here = (path) => join(root, path)

/** They carry programs of their own, which can't be built in. */
const nativePackages = ['@resvg/resvg-js', 'sharp', 'uiohook-napi']

const { resolve: placeOf } = createRequire(import.meta.url)
const installedPlace = (id) => {
  if (id === 'uiohook-napi') return pathToFileURL(here('standins/key-hook/index.mjs')).href
  return nativePackages.includes(id) ? pathToFileURL(placeOf(id)).href : id
}

/**
 * Builds the client from one set of sources, for two targets:
 * - "local": the desktop process runs on plain Node.js, its windows are Chromium windows, and the
 *   settings are those of the local platform that the process is given at start.
 * - "electron": `electron` stays an import; the settings come from the file named by
 *   LUMORA_SETTINGS.
 */
export async function buildClient({ target = 'local', outDir = here(`dist/${target}`) } = {}) {
  const local = target === 'local'
  const settings = local ? undefined : await readSettings()
  const define = {
    __BUILD_SETTINGS__: settings ? JSON.stringify(settings) : 'globalThis.lumoraLocalSettings',
  }
  const { package: sdk, renderers } = settings?.trtcSdk ?? {}
  const imSdk = settings?.imSdk
  if (!local) {
    if (!imSdk) tellStandIn('messaging', 'imSdk')
    if (!sdk) tellStandIn('realtime', 'trtcSdk')
  }
  const alias = {
    '@': root,
    'trtc-renderers': sdk ? `${sdk}/${renderers}` : here('standins/trtc-sdk/renderer/index.ts'),
  }
  const common = { configFile: false, root, logLevel: 'warn', define, publicDir: false }
  const intoFolder = (name) => ({ outDir: resolve(outDir, name), emptyOutDir: true })

  const node = (name, input) =>
    build({
      ...common,
      resolve: {
        alias: local ? { ...alias, electron: here('standins/electron/index.ts') } : alias,
      },
      // With all other packages taken in, the client starts faster, and from any folder.
      ssr: { noExternal: true, external: local ? nativePackages : ['electron', ...nativePackages] },
      build: {
        ...intoFolder(name),
        ssr: true,
        target: 'node20',
        sourcemap: true,
        rolldownOptions: {
          input: here(input),
          checks: { bundlerTimings: false },
          output: {
            entryFileNames: 'index.mjs',
            // Beside the entry, for modules look for files from the place where they are.
            chunkFileNames: '[name].mjs',
            paths: local ? installedPlace : undefined,
          },
        },
      },
    })

  /** In the shape of the installed package, so that it's found and loaded as that is. */
  const realtimeSdk = async () => {
    await build({
      ...common,
      resolve: { alias },
      ssr: { noExternal: true, external: nativePackages },
      build: {
        ...intoFolder('trtc-sdk'),
        ssr: true,
        target: 'node20',
        sourcemap: true,
        rolldownOptions: {
          input: {
            'build/Release/trtc': here('standins/trtc-sdk/nativeModule.ts'),
            defineTypes: here('standins/trtc-sdk/defineTypes.ts'),
          },
          checks: { bundlerTimings: false },
          output: {
            format: 'cjs',
            entryFileNames: '[name].cjs',
            paths: local ? installedPlace : undefined,
          },
        },
      },
    })
    writeFileSync(resolve(outDir, 'trtc-sdk/package.json'), '{ "version": "1.0.0" }')
  }

  const bridgeScript = buildBridgeScript({
    entry: here('page-bridge/index.ts'),
    outDir: resolve(outDir, 'page-bridge'),
    local,
    define,
    alias,
  })

  await Promise.all([
    build({
      configFile: here('vite.config.ts'),
      logLevel: 'warn',
      resolve: { alias: imSdk ? { 'im-sdk': imSdk } : {} },
      define: {
        ...define,
        'import.meta.env.CONTENT_SECURITY_POLICY': JSON.stringify(contentSecurityPolicy(settings)),
      },
      build: intoFolder('client'),
    }),
    bridgeScript,
    node('main', local ? 'standins/electron/main.ts' : 'main/index.ts'),
    ...(local ? [node('platform', 'standins/platform/main.ts')] : []),
    ...(sdk ? [] : [realtimeSdk()]),
  ])
}

/** Such a client starts, and then has nobody to talk to. */
const tellStandIn = (what, field) =>
  console.log(
    `No "${field}" in the build settings: the ${what} SDK's stand-in is built in, which only reaches a local platform.`,
  )

async function readSettings() {
  const file = process.env.LUMORA_SETTINGS
  if (!file) giveUp('LUMORA_SETTINGS must name the JSON file with the build settings.')
  const { version } = JSON.parse(readFileSync(here('package.json'), 'utf8'))
  const named = readJson(file)
  const settings = { ...named, version, commitHash: named.commitHash ?? currentCommit() }
  const missing = missingFields(settings, await completeSettings())
  if (missing.length > 0) giveUp(`The build settings in ${file} lack ${missing.join(', ')}.`)
  return settings
}

/** Those of the local platform, which the compiler holds to every field that a build needs. */
async function completeSettings() {
  const { module } = await runnerImport(here('standins/platform/localSettings.ts'), {
    configFile: false,
    root,
    resolve: { alias: { '@': root } },
  })
  return module.localSettings('')
}

const missingFields = (settings, complete, path = '') =>
  Object.entries(complete).flatMap(([name, value]) => {
    const field = settings[name]
    if (!field) return path + name
    const isGroup = typeof value === 'object' && !Array.isArray(value)
    return isGroup ? missingFields(field, value, `${path}${name}.`) : []
  })

function currentCommit() {
  try {
    const options = { cwd: root, encoding: 'utf8', stdio: 'pipe' }
    return execFileSync('git', ['rev-parse', '--short', 'HEAD'], options).trim()
  } catch {
    return giveUp('Git knows no commit here; name it as commitHash in the build settings.')
  }
}

function readJson(file) {
  try {
    return JSON.parse(readFileSync(file, 'utf8'))
  } catch ({ message }) {
    return giveUp(`The build settings in ${file} can't be read: ${message}`)
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const [target, outDir] = process.argv.slice(2)
  await buildClient({ target, outDir: outDir && resolve(outDir) })
}
