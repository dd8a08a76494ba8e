import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig, normalizePath, type Plugin, type UserConfig } from 'vite'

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

const overlays = 'start/WindowOverlays.vue'

/** What each kind of window loads at once, besides the entry; the main window comes first. */
const beginnings = {
  main: ['start/mainWindow.ts', 'layout/MainLayout.vue', 'clubs/home/HomeView.vue', overlays],
  message: ['start/messageWindow.ts', 'im/message-window/MessageWindowView.vue', overlays],
  popup: ['screen-share/popup/ScreenSharePopupView.vue', overlays],
  floating: ['voice/floating/FloatingWindowView.vue'],
  host: ['im/host/ImHost.vue'],
}

/** The file of each module that the main window begins with, named by the windows that share it. */
const mainFiles = new Map<string, string>()

/** The main window would wait longer for a hundred small files than for a few large ones. */
const gatherMainWindow: Plugin = {
  name: 'gather-main-window',
  renderStart() {
    mainFiles.clear()
    for (const [window, files] of Object.entries(beginnings)) {
      const ids = new Set(files.map((file) => normalizePath(path(`./client/${file}`))))
      for (const id of ids) {
        const { importedIds } = this.getModuleInfo(id) ?? this.error(`There is no ${id} any more`)
        for (const imported of importedIds) ids.add(imported)
        const file = mainFiles.get(id)
        if (file) mainFiles.set(id, `${file}-${window}`)
        else if (window === 'main') mainFiles.set(id, window)
      }
    }
  },
}

/** What every page is built with, those of the gallery too. */
export const pageConfig = {
  root: path('./client'),
  base: './',
  publicDir: false,
  plugins: [vue(), tailwindcss(), forgetClosedOverlays],
  resolve: {
    alias: {
      '@': path('.'),
      'im-sdk': path('./standins/im-sdk/index.ts'),
    },
  },
} satisfies UserConfig

/** The pages. The desktop process and the bridge script are built by scripts/build.mjs. */
export default defineConfig({
  ...pageConfig,
  plugins: [...pageConfig.plugins, compileAhead, gatherMainWindow],
  build: {
    target: 'chrome140',
    emptyOutDir: true,
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 1500,
    rolldownOptions: {
      output: {
        codeSplitting: {
          includeDependenciesRecursively: false,
          groups: [
            // What every window begins with.
            { name: 'index', tags: ['$initial'] },
            { name: (id) => mainFiles.get(id), debugName: 'main window' },
          ],
        },
      },
      // The linter finds import circles too, but none that lead through a component.
      checks: { circularDependency: true, bundlerTimings: false },
      onLog(level, log, report) {
        if (log.code !== 'CIRCULAR_DEPENDENCY') report(level, log)
        else if (!log.ids?.some((id) => id.includes('node_modules'))) throw new Error(log.message)
      },
    },
  },
})
