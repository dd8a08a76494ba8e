import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright-core'
import { createServer, type Plugin, type ViteDevServer } from 'vite'
import { findChromium } from '@/scripts/chromium.mjs'
import { answerEffect } from '@/standins/platform/effects/answer'
import type { Exchange } from '@/standins/platform/http'
import { answerOfficialEmoji } from '@/standins/platform/outside/officialEmoji'
import { answerPicture } from '@/standins/platform/pictures/answer'

const root = fileURLToPath(new URL('../../', import.meta.url))

/** Where a built gallery is served, as the environment names it. */
export const builtGallery = 'LUMORA_GALLERY'

function answerPictures({ middlewares }: Pick<ViteDevServer, 'middlewares'>) {
  const places = {
    '/images/': answerPicture,
    '/effects/': answerEffect,
    '/emoji/': answerOfficialEmoji,
  }
  for (const [place, answer] of Object.entries(places)) {
    middlewares.use(place, (request, response) => {
      const url = new URL(request.url ?? '', `http://${request.headers.host}`)
      void answer({ response, url, rest: url.pathname.slice(1) } as Exchange)
    })
  }
}

/** People, clubs and levels look as they do on the local platform. */
export const platformPictures: Plugin = {
  name: 'platform-pictures',
  configureServer: answerPictures,
  configurePreviewServer: answerPictures,
}

/** Serves the gallery; its address takes `?board=overlays&theme=light`. */
export async function serveGallery() {
  // Servers that start at the same time throw away the packages prepared by one another.
  const cacheDir = mkdtempSync(join(tmpdir(), 'gallery-'))
  const server = await createServer({
    configFile: `${root}vite.config.ts`,
    plugins: [platformPictures],
    cacheDir,
    logLevel: 'warn',
    server: { host: '127.0.0.1', port: 0, hmr: false, fs: { allow: [root] } },
  })
  await server.listen()
  return {
    address: `${server.resolvedUrls?.local[0]}gallery/index.html`,
    async close() {
      await server.close()
      rmSync(cacheDir, { recursive: true, force: true })
    },
  }
}

/** Tests share one, which is built for them. */
async function findGallery() {
  const address = process.env[builtGallery]
  if (!address) return serveGallery()
  // No page would wait for the build as long as a busy machine may need.
  await fetch(address)
  return { address, close: async () => undefined }
}

export async function openGallery(
  viewport = { width: 1280, height: 800 },
  flags: readonly string[] = [],
) {
  const gallery = await findGallery()
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: [...flags, ...(process.getuid?.() === 0 ? ['--no-sandbox'] : [])],
  })
  const page = await browser.newPage({ viewport })
  // As long as a busy machine may need for a step.
  page.setDefaultTimeout(60_000)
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
