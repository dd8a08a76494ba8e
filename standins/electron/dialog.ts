/*
 * Answers the file dialogs without showing any. Both methods get a path from `choose`, where
 * `undefined` stands for a cancelled dialog, and put it into the shape that their caller expects.
 */
import { mkdirSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import type * as Electron from 'electron'
import { hasDisplay } from './chromium/chromium'
import { getPath } from './paths'
import { system } from './system'

type Asked<Options> = [options: Options] | [window: unknown, options: Options]

/**
 * The window may be left out, so the options are always the last argument.
 */
const optionsOf = <Options>(asked: Asked<Options>) => asked[asked.length - 1] as Options

/** Nobody is asked on the screen: a test has answered beforehand, or the proposed place is taken. */
function choose(proposal = ''): string | undefined {
  // Answers are used up in the order they were given, one for each dialog.
  const answer = system.dialogAnswers.shift()
  if (answer) return answer.canceled ? undefined : answer.path
  // A relative proposal lands in the downloads folder; an absolute one replaces that folder, as
  // `resolve` works from right to left.
  const path = resolve(getPath('downloads'), proposal)
  if (hasDisplay) console.log(`Without a file dialog the client took ${path}`)
  return path
}

export const dialog: Pick<Electron.Dialog, 'showOpenDialog' | 'showSaveDialog'> = {
  async showSaveDialog(
    ...asked: Asked<Electron.SaveDialogOptions>
  ): Promise<Electron.SaveDialogReturnValue> {
    const filePath = choose(optionsOf(asked).defaultPath)
    // The caller can write to the path at once, even if its folder is new.
    if (filePath) mkdirSync(dirname(filePath), { recursive: true })
    return { canceled: filePath === undefined, filePath: filePath ?? '' }
  },

  async showOpenDialog(
    ...asked: Asked<Electron.OpenDialogOptions>
  ): Promise<Electron.OpenDialogReturnValue> {
    const path = choose(optionsOf(asked).defaultPath)
    return { canceled: path === undefined, filePaths: path === undefined ? [] : [path] }
  },
}
