import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { openGallery, serveGallery } from './openGallery'

/**
 * `npx tsx client/gallery/takePictures.ts FOLDER` draws every board, dark and light, and
 * ends; without a folder it serves the gallery for a browser.
 */
const folder = process.argv[2]
if (folder) await takePictures(folder)
else process.stdout.write(`${(await serveGallery()).address}\n`)

async function takePictures(into: string) {
  mkdirSync(into, { recursive: true })
  const { page, show, close } = await openGallery()
  page.on('pageerror', (error) => process.stderr.write(`${error.stack}\n`))
  page.on('console', (line) => {
    if (['warning', 'error'].includes(line.type())) process.stderr.write(`${line.text()}\n`)
  })

  for (const theme of ['dark', 'light']) {
    const shoot = async (name: string) => {
      await page.waitForTimeout(600)
      await page.screenshot({ path: join(into, `${theme}-${name}.png`) })
    }
    for (const board of [
      'controls',
      'forms',
      'pages',
      'states',
      'people',
      'rooms',
      'chat',
      'composer',
    ]) {
      await page.setViewportSize({ width: 1280, height: 800 })
      await show(board, theme)
      const height = await page.locator('main').evaluate((main) => main.scrollHeight)
      await page.setViewportSize({ width: 1280, height: 48 + height })
      // A card that the pointer is on shows its buttons.
      if (board === 'pages') await page.locator('.raising-card').nth(1).hover()
      await shoot(board)
    }
    await page.setViewportSize({ width: 1280, height: 800 })
    for (const overlay of await overlayNames()) {
      await show('overlays', theme)
      const button = page.getByRole('button', { name: overlay, exact: true })
      if (overlay === 'Tooltip') await button.hover()
      else await button.click({ button: overlay === 'ContextMenu' ? 'right' : 'left' })
      await shoot(overlay)
    }
  }
  await close()

  async function overlayNames() {
    await show('overlays')
    return page.locator('section button').allInnerTexts()
  }
}
