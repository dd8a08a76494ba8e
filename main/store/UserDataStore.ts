/*
 * Keeps the settings of the machine, the toolbox and each user in one JSON document. Preferences,
 * memory and toolbox are read by merging what is stored over the defaults; a patch is merged over
 * that result, and the whole part is written back. The methods for preferences and memory work on
 * the active user, so `setActiveUser` comes first: without a user they answer the defaults and
 * store nothing. All access to the document goes through `#opened`, which opens it at the first
 * use.
 */
import {
  type AccountMemory,
  type AccountMemoryPatch,
  createDefaultAccountMemory,
  mergeAccountMemory,
} from '@/shared/settings/accountMemorySchema'
import type { MachineSettings } from '@/shared/settings/machineSettings'
import {
  createDefaultPreferences,
  mergePreferences,
  type Preferences,
  type PreferencesPatch,
} from '@/shared/settings/preferencesSchema'
import {
  createDefaultToolboxConfig,
  mergeToolboxConfig,
  type ToolboxConfig,
  type ToolboxConfigPatch,
} from '@/shared/settings/toolboxConfig'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'
import { createMainLogger } from '../utils/mainLogger'
import { type JsonStore, openJsonStore } from './openJsonStore'

const logger = createMainLogger('本地存储')

interface UserBucket {
  preferences: Preferences
  memory: AccountMemory
}

interface UserDataFile {
  version: number
  machine: MachineSettings
  toolbox: ToolboxConfig
  /**
   * Keyed by the user's id.
   */
  users: Record<string, UserBucket>
}

const createUserBucket = (): UserBucket => ({
  preferences: createDefaultPreferences(),
  memory: createDefaultAccountMemory(),
})

/** The one keeper of the client's settings on disk; which user is active it knows in memory only. */
export class UserDataStore {
  #file: JsonStore<UserDataFile> | undefined
  #activeUserId: string | null = null
  #activeUserIsDev = false

  setActiveUser(uid: string | null, isDev = false): void {
    this.#activeUserId = uid
    // Without a user the flag is false, even after `setActiveUser(null, true)`.
    this.#activeUserIsDev = uid !== null && isDev
    if (!uid) return
    try {
      this.ensureUserBucket(uid)
    } catch (error) {
      // The defaults hold without being on the disk, which may be full.
      logger.error('新用户的设置未能写入', { uid, error })
    }
  }

  getActiveUserId(): string | null {
    return this.#activeUserId
  }

  isActiveUserDevelopment(): boolean {
    return this.#activeUserIsDev
  }

  getPreferences(): Preferences {
    return mergePreferences(createDefaultPreferences(), this.#activeBucket()?.preferences)
  }

  patchPreferences(patch: PreferencesPatch): Preferences {
    const current = this.getPreferences()
    if (!this.#activeUserId) return current
    // The complete result is stored, defaults included. A default that changes later therefore
    // doesn't reach a user who already has a bucket.
    const preferences = mergePreferences(current, patch)
    this.setUserBucketField(this.#activeUserId, 'preferences', preferences)
    return preferences
  }

  getMemory(): AccountMemory {
    return mergeAccountMemory(createDefaultAccountMemory(), this.#activeBucket()?.memory)
  }

  patchMemory(patch: AccountMemoryPatch): AccountMemory {
    const current = this.getMemory()
    if (!this.#activeUserId) return current
    const memory = mergeAccountMemory(current, patch)
    // Throws when the disk refuses the write, so the caller gets no memory that wasn't taken over.
    this.setUserBucketField(this.#activeUserId, 'memory', memory)
    return memory
  }

  getMachine(): MachineSettings {
    return this.#opened().get('machine') ?? {}
  }

  patchMachine(patch: MachineSettings): MachineSettings {
    // A plain spread would copy undefined fields over stored ones: `{ theme: undefined }` would
    // wipe out 'dark'.
    const machine = { ...this.getMachine(), ...withoutAbsent(patch) }
    this.#opened().set('machine', machine)
    return machine
  }

  getToolbox(): ToolboxConfig {
    return mergeToolboxConfig(createDefaultToolboxConfig(), this.#opened().get('toolbox'))
  }

  patchToolbox(patch: ToolboxConfigPatch): ToolboxConfig {
    const toolbox = mergeToolboxConfig(this.getToolbox(), patch)
    this.#opened().set('toolbox', toolbox)
    return toolbox
  }

  getUserBucket(uid: string): UserBucket | undefined {
    return this.#users()[uid]
  }

  setUserBucketField<Field extends keyof UserBucket>(
    uid: string,
    field: Field,
    value: UserBucket[Field],
  ): void {
    const users = this.#users()
    // The bucket may be missing although the user is active, if writing it failed in
    // `setActiveUser`. It then starts from the defaults, with `field` replaced.
    const bucket = users[uid] ?? createUserBucket()
    this.#opened().set('users', { ...users, [uid]: { ...bucket, [field]: value } })
  }

  ensureUserBucket(uid: string): void {
    const users = this.#users()
    // A known user's bucket is neither reset nor written again.
    if (!users[uid]) this.#opened().set('users', { ...users, [uid]: createUserBucket() })
  }

  #activeBucket(): UserBucket | undefined {
    return this.#activeUserId ? this.getUserBucket(this.#activeUserId) : undefined
  }

  #users(): UserDataFile['users'] {
    return this.#opened().get('users') ?? {}
  }

  #opened(): JsonStore<UserDataFile> {
    // These defaults also fill in top-level parts that the file lacks.
    this.#file ??= openJsonStore<UserDataFile>('lumora-vovudur-user-data', {
      version: 1,
      machine: {},
      toolbox: createDefaultToolboxConfig(),
      users: {},
    })
    return this.#file
  }
}

/**
 * Creating it touches no file, so importing this module doesn't either. Two stores in use at once
 * would each write their own copy of the whole document and undo the other's changes.
 */
export const userDataStore = new UserDataStore()
