import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

const path = (relative: string) => fileURLToPath(new URL(relative, import.meta.url))

/** A busy machine is no fault, and what doesn't come ends its test by a limit of its own. */
const patience = 300_000

const shared = {
  plugins: [vue()],
  define: { __BUILD_SETTINGS__: 'globalThis.lumoraLocalSettings' },
  resolve: {
    alias: {
      '@': path('.'),
      electron: path('./standins/electron/index.ts'),
      'im-sdk': path('./standins/im-sdk/index.ts'),
      'trtc-renderers': path('./standins/trtc-sdk/renderer/index.ts'),
      'trtc-sdk': path('./standins/trtc-sdk/index.ts'),
    },
  },
}

/**
 * "rules" runs beside the code on Node.js (a test that needs a page says so in its first line);
 * "journeys" drives the built client, so it wants a build first: `npm test` makes one.
 */
export default defineConfig({
  test: {
    silent: 'passed-only',
    globalSetup: path('./standins/temporaryFolder.ts'),
    projects: [
      {
        ...shared,
        test: {
          name: 'rules',
          testTimeout: patience,
          hookTimeout: patience,
          include: ['{shared,main,page-bridge,client,standins,scripts}/**/*.test.ts'],
          setupFiles: [path('./standins/testSettings.ts')],
          globalSetup: path('./client/gallery/buildGallery.ts'),
          // On a developer's machine no test may put its windows in front of him.
          env: { LUMORA_HEADLESS: '1' },
          server: { deps: { inline: ['electron-window-state'] } },
        },
      },
      {
        ...shared,
        test: {
          name: 'journeys',
          include: ['e2e/**/*.test.ts'],
          setupFiles: [path('./standins/testSettings.ts')],
          testTimeout: patience,
          hookTimeout: patience,
          maxWorkers: 3,
          // After the rules, so that nothing competes with the clients.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
