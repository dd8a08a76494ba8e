import { logIpc } from '../shared/ipc/LogIpc'
import { type Logger, type LogLevel, processLabels } from '../shared/log/logRecord'
import { invoke } from './channels'

/** The bridge script's own log; a line that can't be delivered is lost. */
export function createBridgeLogger(module: string): Logger {
  const write =
    (level: LogLevel): Logger[LogLevel] =>
    (message, meta) => {
      invoke(logIpc.write, { level, module, message, meta, process: processLabels.bridge }).catch(
        () => undefined,
      )
    }
  return { debug: write('debug'), info: write('info'), warn: write('warn'), error: write('error') }
}
