import { join } from 'node:path'
import { build } from 'vite'
import { root } from './setup.mjs'

const here = (path) => join(root, path)

/** Builds the one file that runs before every page; "index.cjs" in the given folder. */
export const buildBridgeScript = ({ entry, outDir, local, define, alias }) =>
  build({
    configFile: false,
    root,
    logLevel: 'warn',
    publicDir: false,
    // An outside page must not find the settings on its global object.
    define: local ? { __BUILD_SETTINGS__: 'lumoraLocalSettings' } : define,
    resolve: {
      alias: {
        ...alias,
        // Payloads are checked by the desktop process; the script only needs the channels' names.
        zod: here('page-bridge/withoutSchemas.ts'),
        ...(local && {
          electron: here('standins/electron/page.ts'),
          // The client's pages forbid code that is made from text.
          msgpackr: here('node_modules/msgpackr/dist/index-no-eval.cjs'),
        }),
      },
    },
    build: {
      outDir,
      emptyOutDir: true,
      target: 'chrome140',
      minify: true,
      lib: { entry, formats: [local ? 'iife' : 'cjs'], name: 'bridge' },
      rolldownOptions: {
        external: local ? [] : ['electron'],
        checks: { bundlerTimings: false },
        // As "index.js" it would count as a module, which the framework can't load here.
        output: { entryFileNames: 'index.cjs' },
      },
    },
  })
