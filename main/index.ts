import { createMainLogger } from './utils/mainLogger'

createMainLogger('App').info('应用启动')
