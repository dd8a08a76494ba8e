import { afterAll, beforeAll, expect, test } from 'vitest'
import { openGallery } from '@/client/gallery/openGallery'

/** In a real browser: only there does a click on a link lead away. */
let gallery: Awaited<ReturnType<typeof openGallery>>
beforeAll(async () => {
  gallery = await openGallery()
  await gallery.show('pages')
})
afterAll(() => gallery.close())

test('a link opens in the system’s browser, or leads to its place in the text', async () => {
  const { page } = gallery
  const opened: string[] = []
  await page.exposeFunction('openExternal', (url: string) => opened.push(url))
  await page.evaluate('window.AppBridge = { app: { openExternal: window.openExternal } }')
  const address = page.url()
  const link = (name: string) => page.getByRole('link', { name })

  await link('完整规则').click()
  await link('完整规则').click({ button: 'middle' })
  await link('完整规则').click({ button: 'right' })
  await link('回到顶部').click()
  await link('奖励').hover()
  const height = async () => (await link('奖励').boundingBox())?.y
  const before = await height()
  await link('奖励').click()
  expect(await height()).toBeLessThan(Number(before))

  expect(opened).toEqual(['https://cup.example/rules', 'https://cup.example/rules'])
  expect(page.url()).toBe(address)
  expect(page.context().pages()).toEqual([page])
})
