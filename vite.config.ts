import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Plugin } from 'vite'

const path = (relative: string) => fileURLToPath(new URL(relative, import.meta.url))

/**
 * The control kit asks a reactive set about the element of each open overlay. Vue remembers every key
 * that a computed value has asked for, and with it all that the overlay ever showed.
 */
const forgetClosedOverlays: Plugin = {
  name: 'forget-closed-overlays',
  transform: {
    filter: { id: /reka-ui\/dist\/DismissableLayer\/DismissableLayer\.js$/ },
    handler: (code) =>
      code.replace(
        'context.layersWithOutsidePointerEventsDisabled.has(layer)',
        '[...context.layersWithOutsidePointerEventsDisabled].includes(layer)',
      ),
  },
}

/** Chromium compiles functions one by one, each at its first call, unless a file begins so. */
const compileAhead: Plugin = {
  name: 'compile-ahead',
  generateBundle: {
    order: 'post',
    handler: (_options, bundle) => {
      for (const file of Object.values(bundle)) {
        if (file.type === 'chunk') file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
      }
    },
  },
}

/** The pages. The desktop process and the bridge script are built by scripts/build.mjs. */
export default defineConfig({
  root: path('./client'),
  base: './',
  publicDir: false,
  plugins: [vue(), tailwindcss(), forgetClosedOverlays, compileAhead],
  resolve: {
    alias: {
      '@': path('.'),
      // LUMORA_IM_SDK names the package of the messaging SDK; without it the stand-in is built in.
      'im-sdk': process.env.LUMORA_IM_SDK ?? path('./standins/im-sdk/index.ts'),
    },
  },
  build: {
    target: 'chrome140',
    emptyOutDir: true,
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 1500,
    rolldownOptions: {
      // The linter finds import circles too, but none that lead through a component.
      checks: { circularDependency: true },
      onLog(level, log, report) {
        if (log.code !== 'CIRCULAR_DEPENDENCY') report(level, log)
        else if (!log.ids?.some((id) => id.includes('node_modules'))) throw new Error(log.message)
      },
    },
  },
})
