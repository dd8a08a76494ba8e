import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build, type Plugin, preview } from 'vite'
import type { TestProject } from 'vitest/node'
import { pageConfig } from '@/vite.config'
import { builtGallery, platformPictures } from './openGallery'

const client = fileURLToPath(new URL('../', import.meta.url))

/** Besides the gallery: what a test runs in its page, as `import('/core/html/sanitizeHtml.js')`. */
const parts = [
  'core/html/sanitizeHtml',
  'core/upload/useOssUpload',
  'screen-share/view/stillPicture',
  'voice/effects/entranceLayers',
  'voice/effects/svgaPlayer',
]

/** Serves one gallery to all tests of a run, built as soon as the first of them wants it. */
export default async function serveBuiltGallery(tests: TestProject) {
  const outDir = mkdtempSync(join(tmpdir(), 'gallery-'))
  let built: Promise<unknown> | undefined
  // Whoever lets them run on while writing has changed something.
  tests.onTestsRerun(() => {
    built = undefined
  })
  const waitForBuild: Plugin = {
    name: 'wait-for-build',
    configurePreviewServer({ middlewares }) {
      middlewares.use((_request, _response, next) => {
        built ??= buildGallery(outDir)
        built.then(() => next(), next)
      })
    },
  }
  const server = await preview({
    configFile: false,
    root: client,
    appType: 'mpa',
    plugins: [waitForBuild, platformPictures],
    build: { outDir },
    preview: { host: '127.0.0.1', port: 0 },
  })
  process.env[builtGallery] = `${server.resolvedUrls?.local[0]}gallery/index.html`
  return async () => {
    await server.close()
    rmSync(outDir, { recursive: true, force: true })
  }
}

const buildGallery = (outDir: string) =>
  build({
    ...pageConfig,
    configFile: false,
    logLevel: 'warn',
    build: {
      outDir,
      emptyOutDir: true,
      target: 'chrome140',
      minify: false,
      reportCompressedSize: false,
      chunkSizeWarningLimit: 1e6,
      rolldownOptions: {
        input: {
          gallery: join(client, 'gallery/index.html'),
          ...Object.fromEntries(parts.map((part) => [part, join(client, `${part}.ts`)])),
        },
        preserveEntrySignatures: 'allow-extension',
        output: { entryFileNames: '[name].js' },
      },
    },
  })
