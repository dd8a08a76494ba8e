import { renameSync } from 'node:fs'
import { join } from 'node:path'
import Conf from 'conf'
import { app } from 'electron'
import { isRecord } from '@/shared/utils/isRecord'
import { fileTimestamp } from '@/shared/utils/localTimestamp'
import { createMainLogger } from '../utils/mainLogger'

const logger = createMainLogger('本地存储')

/**
 * Opens a JSON document in the user data folder. The client still starts when a power loss or a hand
 * has damaged it, which sets it aside, and when a full disk has no room for its defaults.
 */
export function openJsonStore<Document extends object>(
  name: string,
  defaults: Document,
): Conf<Document> {
  const folder = app.getPath('userData')
  const open = (initial?: Document) =>
    new Conf<Document>({
      cwd: folder,
      configName: name,
      defaults: initial,
      accessPropertiesByDotNotation: false,
      deserialize: parseDocument,
    })
  try {
    open()
  } catch (error) {
    const path = join(folder, `${name}.json`)
    const keptAs = join(folder, `${name}.damaged-${fileTimestamp(new Date())}.json`)
    renameSync(path, keptAs)
    logger.error('存储文件已损坏，已另存并恢复默认值', { path, keptAs, error })
  }
  try {
    return open(defaults)
  } catch (error) {
    logger.error('默认值未能写入', { name, error })
    return open()
  }
}

function parseDocument<Document>(text: string): Document {
  const document: unknown = JSON.parse(text)
  if (!isRecord(document)) throw new SyntaxError('The document is not a record')
  return document as Document
}
