import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'

const path = (relative: string) => fileURLToPath(new URL(relative, import.meta.url))

/** The pages. The desktop process and the bridge script are built by scripts/build.mjs. */
export default defineConfig({
  root: path('./client'),
  base: './',
  publicDir: false,
  plugins: [vue(), tailwindcss()],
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
  },
})
