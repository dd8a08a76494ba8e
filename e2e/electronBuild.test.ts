import { execFileSync, spawnSync } from 'node:child_process'
import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { localSettings } from '@/standins/platform/localSettings'
import { startPlatform } from '@/standins/platform/server'
import { Client } from './support/client'
import { installElectronPackage } from './support/electronPackage'
import { signIn } from './support/signIn'

test('a build without all settings ends with a sentence that names the others', () => {
  const file = join(mkdtempSync(join(tmpdir(), 'electron-')), 'settings.json')
  const { apiBase, ...rest } = localSettings('http://127.0.0.1:9')
  writeFileSync(file, JSON.stringify({ ...rest, updatePages: { win32: 'https://a.example' } }))
  const { stderr } = spawnSync(process.execPath, ['scripts/build.mjs', 'electron'], {
    env: { ...process.env, LUMORA_SETTINGS: file },
    encoding: 'utf8',
  })
  expect(stderr).toBe(
    `\nThe build settings in ${file} lack apiBase, updatePages.darwinArm64, updatePages.darwinX64.\n`,
  )
})

test('the build for Electron signs in and opens the main window', async () => {
  const platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
  const folder = mkdtempSync(join(tmpdir(), 'electron-'))
  const settings = join(folder, 'settings.json')
  writeFileSync(settings, JSON.stringify(localSettings(platform.url)))
  execFileSync(process.execPath, ['scripts/build.mjs', 'electron', join(folder, 'dist/electron')], {
    env: { ...process.env, NODE_ENV: 'production', LUMORA_SETTINGS: settings },
  })

  const client = new Client(platform.url, { program: await installElectronPackage(folder) })
  try {
    const page = await signIn(client, platform, 'customer')
    await page.getByRole('button', { name: '林间小鹿，在线' }).waitFor()
    expect(client.log()).not.toContain('[error]')
  } finally {
    await client.stop()
    await platform.close()
  }
})
