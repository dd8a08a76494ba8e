import { renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import Conf from 'conf'
import { app } from 'electron'
import { isRecord } from '@/shared/utils/isRecord'
import { fileTimestamp } from '@/shared/utils/localTimestamp'
import { createMainLogger } from '../utils/mainLogger'

const logger = createMainLogger('本地存储')

/** A JSON document that is read once and written at every change. */
export interface JsonStore<Document> {
  get<Key extends keyof Document>(key: Key): Document[Key]
  /** Throws and changes nothing when the disk doesn't take it. */
  set<Key extends keyof Document>(key: Key, value: Document[Key]): void
}

const pathOf = (name: string, ending = '') => join(app.getPath('userData'), `${name}${ending}.json`)

/**
 * Opens a document in the user data folder. Nothing that is wrong with it keeps the client from
 * starting: a damaged file is set aside, and one that can't be read is left alone, while the
 * defaults hold until the client ends.
 */
export function openJsonStore<Document extends object>(
  name: string,
  defaults: Document,
): JsonStore<Document> {
  let file: Conf<Document> | undefined
  let document = defaults
  const save = (changed: Document) => {
    if (file) file.store = changed
    document = changed
  }

  try {
    const opened = openFile<Document>(name)
    document = { ...defaults, ...opened.stored }
    file = opened.file
    if (Object.keys(opened.stored).length === 0) save(defaults)
  } catch (error) {
    logger.error(file ? '默认值未能写入' : '存储文件无法读取，本次运行使用默认值', { name, error })
  }
  return {
    get: (key) => document[key],
    set: (key, value) => save({ ...document, [key]: value }),
  }
}

export function removeJsonStore(name: string): void {
  patiently(() => rmSync(pathOf(name), { force: true }))
}

function openFile<Document extends object>(name: string) {
  const read = () => {
    const file = new Conf<Document>({
      cwd: app.getPath('userData'),
      configName: name,
      accessPropertiesByDotNotation: false,
      deserialize: parseDocument,
    })
    return { file, stored: file.store }
  }
  try {
    return patiently(read)
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error
    const keptAs = pathOf(name, `.damaged-${fileTimestamp(new Date())}`)
    patiently(() => renameSync(pathOf(name), keptAs))
    logger.error('存储文件已损坏，已另存并恢复默认值', { name, keptAs, error })
    return read()
  }
}

function parseDocument<Document>(text: string): Document {
  const document: unknown = JSON.parse(text)
  if (!isRecord(document)) throw new SyntaxError('The document is not a record')
  return document as Document
}

/** Tries for half a second: another program, such as a virus scanner, may hold the file. */
function patiently<Result>(act: () => Result): Result {
  const end = Date.now() + 500
  for (;;) {
    try {
      return act()
    } catch (error) {
      if (error instanceof SyntaxError || Date.now() > end) throw error
    }
  }
}
