import { logIpc } from '@/shared/ipc/LogIpc'
import { type Logger, processLabels, toLogger } from '@/shared/log/logRecord'
import { invoke } from './channels'

/** The bridge script's own log; a line that can't be delivered is lost. */
export const createBridgeLogger = (module: string): Logger =>
  toLogger((level, message, meta) => {
    const entry = { level, module, message, meta, process: processLabels.bridge }
    invoke(logIpc.write, entry).catch(() => undefined)
  })
