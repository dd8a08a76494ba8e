import { join } from 'node:path'
import * as framework from 'electron'

// The component is a file outside the build, where the framework's name leads nowhere.
Object.assign(globalThis, { lumoraFramework: framework })
Object.assign(process, {
  resourcesPath: join(framework.app.getAppPath(), 'standins/screenshot'),
})
