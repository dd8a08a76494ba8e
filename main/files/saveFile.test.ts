import { mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { diskFailureText, saveFile } from './saveFile'

vi.mock('electron', () => import('../testing/fakeElectron'))

test('a file is written whole, or the user reads why and nothing is left of it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'save-'))
  const path = join(folder, 'new/picture.png')
  await Promise.all([1, 2].map(() => saveFile(path, Buffer.from('picture'))))
  expect(readFileSync(path, 'utf8')).toBe('picture')

  // A folder with something in it can't be replaced.
  const taken = join(folder, 'taken')
  mkdirSync(taken)
  writeFileSync(join(taken, 'file'), '')
  await expect(saveFile(taken, Buffer.from('picture'))).rejects.toThrow(diskFailureText)
  expect(readdirSync(folder).sort()).toEqual(['new', 'taken'])
})
