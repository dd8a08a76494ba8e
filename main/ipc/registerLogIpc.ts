import { logIpc } from '@/shared/ipc/LogIpc'
import { logFile, writeLog } from '../utils/mainLogger'
import { serve } from './serve'

export function registerLogIpc(): void {
  serve(logIpc.write, writeLog)
  serve(logIpc.readTail, (request) => logFile().readTail(request))
}
