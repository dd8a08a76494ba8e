import { createDefaultPreferences, type Preferences } from '../../shared/settings/preferencesSchema'
import { createDefaultToolboxConfig, type ToolboxConfig } from '../../shared/settings/toolboxConfig'

/** The one keeper of the client's settings on disk. */
export class UserDataStore {
  isActiveUserDevelopment(): boolean {
    return false
  }

  getPreferences(): Preferences {
    return createDefaultPreferences()
  }

  getToolbox(): ToolboxConfig {
    return createDefaultToolboxConfig()
  }
}

export const userDataStore = new UserDataStore()
