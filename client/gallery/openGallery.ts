import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright-core'
import { createServer, type Plugin } from 'vite'
import { findChromium } from '@/scripts/chromium.mjs'
import type { Exchange } from '@/standins/platform/http'
import { answerPicture } from '@/standins/platform/pictures/answer'

const root = fileURLToPath(new URL('../../', import.meta.url))

/** People, clubs and levels look as they do on the local platform. */
const platformPictures: Plugin = {
  name: 'platform-pictures',
  configureServer({ middlewares }) {
    middlewares.use('/images/', (request, response) => {
      void answerPicture({ response, rest: request.url?.slice(1) } as Exchange)
    })
  },
}

/** Serves the gallery; its address takes `?board=overlays&theme=light`. */
export async function serveGallery() {
  const server = await createServer({
    configFile: `${root}vite.config.ts`,
    define: { __BUILD_SETTINGS__: '{"imageBase":"/images"}' },
    plugins: [platformPictures],
    logLevel: 'warn',
    server: { host: '127.0.0.1', port: 0, hmr: false, fs: { allow: [root] } },
  })
  await server.listen()
  return {
    address: `${server.resolvedUrls?.local[0]}gallery/index.html`,
    close: () => server.close(),
  }
}

export async function openGallery(viewport = { width: 1280, height: 800 }) {
  const gallery = await serveGallery()
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  })
  const page = await browser.newPage({ viewport })
  return {
    page,
    async show(board: string, theme = 'dark') {
      await page.goto(`${gallery.address}?board=${board}&theme=${theme}`)
      await page.locator('section').first().waitFor()
    },
    async close() {
      await browser.close()
      await gallery.close()
    },
  }
}
