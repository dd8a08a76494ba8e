import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { build } from 'vite'
import packageJson from '@/package.json' with { type: 'json' }
import { buildBridgeScript } from '@/scripts/buildBridgeScript.mjs'

const root = process.cwd()
const clientEntry = join(root, 'main/index.ts')

/**
 * Puts the stand-in where a build for Electron looks for the framework: a package of that name in
 * the build's folder. Answers the program that starts the client, as package.json names it.
 */
export async function installElectronPackage(folder: string): Promise<string> {
  const outDir = join(folder, 'node_modules/electron')
  await build({
    configFile: false,
    root,
    logLevel: 'error',
    publicDir: false,
    resolve: { alias: { '@': root, electron: join(root, 'standins/electron/index.ts') } },
    ssr: { noExternal: true },
    build: {
      outDir,
      emptyOutDir: true,
      ssr: true,
      rolldownOptions: {
        input: {
          index: join(root, 'standins/electron/index.ts'),
          start: join(root, 'standins/electron/main.ts'),
        },
        // The second one writes names on captured screens, and carries a program of its own.
        external: [clientEntry, '@resvg/resvg-js'],
        output: {
          entryFileNames: '[name].mjs',
          chunkFileNames: '[name].mjs',
          paths: { [clientEntry]: `../../${packageJson.main}` },
        },
      },
    },
  })
  writeFileSync(join(outDir, 'package.json'), JSON.stringify({ main: 'index.mjs' }))
  await givePagesRequire(folder)
  return join(outDir, 'start.mjs')
}

/** The framework gives its bridge script a `require`; the stand-in runs it as it is. */
async function givePagesRequire(folder: string): Promise<void> {
  const outDir = join(folder, 'page')
  await buildBridgeScript({ entry: join(root, 'standins/electron/page.ts'), outDir, local: true })
  const page = readFileSync(join(outDir, 'index.cjs'), 'utf8')
  const script = join(folder, 'dist/electron/page-bridge/index.cjs')
  writeFileSync(script, `${page}\nconst require = () => bridge\n${readFileSync(script, 'utf8')}`)
}
