import { renameSync } from 'node:fs'
import { join } from 'node:path'
import Conf from 'conf'
import { app } from 'electron'
import { isRecord } from '../../shared/utils/isRecord'
import { fileTimestamp } from '../../shared/utils/localTimestamp'
import { createMainLogger } from '../utils/mainLogger'

const logger = createMainLogger('本地存储')

/**
 * Opens a JSON document in the user data folder. One that a power loss or a hand has damaged is set
 * aside, so that the client still starts.
 */
export function openJsonStore<Document extends object>(
  name: string,
  defaults: Document,
): Conf<Document> {
  const folder = app.getPath('userData')
  const open = () =>
    new Conf<Document>({
      cwd: folder,
      configName: name,
      defaults,
      accessPropertiesByDotNotation: false,
      deserialize: parseDocument,
    })
  try {
    return open()
  } catch (error) {
    const path = join(folder, `${name}.json`)
    const keptAs = join(folder, `${name}.damaged-${fileTimestamp(new Date())}.json`)
    renameSync(path, keptAs)
    logger.error('存储文件已损坏，已另存并恢复默认值', { path, keptAs, error })
    return open()
  }
}

function parseDocument<Document>(text: string): Document {
  const document: unknown = JSON.parse(text)
  if (!isRecord(document)) throw new SyntaxError('The document is not a record')
  return document as Document
}
