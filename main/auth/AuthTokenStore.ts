import { rmSync } from 'node:fs'
import type Conf from 'conf'
import { safeStorage } from 'electron'
import { openJsonStore } from '../store/openJsonStore'
import { createMainLogger } from '../utils/mainLogger'

const logger = createMainLogger('认证')

interface SessionFile {
  encryptedToken?: string
}

/** Keeps the session's token, on disk only as the system's secure storage encrypted it. */
export class AuthTokenStore {
  #file?: Conf<SessionFile>
  /** Without secure storage, or on a full disk, the token lives as long as the process. */
  #unstoredToken: string | null = null

  getToken(): string | null {
    if (this.#unstoredToken) return this.#unstoredToken
    const encrypted = this.#store.get('encryptedToken')
    if (!encrypted || !safeStorage.isEncryptionAvailable()) return null
    try {
      return safeStorage.decryptString(Buffer.from(encrypted, 'base64'))
    } catch {
      logger.warn('token 解密失败', { hasToken: true, decryptFailed: true })
      return null
    }
  }

  setToken(text: string): void {
    const token = text.trim()
    if (!token) {
      this.clear()
      return
    }
    this.#unstoredToken = token
    if (!safeStorage.isEncryptionAvailable()) {
      this.#forgetStored()
      return
    }
    try {
      this.#store.set('encryptedToken', safeStorage.encryptString(token).toString('base64'))
      this.#unstoredToken = null
      logger.debug('token 已保存', { hasToken: true })
    } catch (error) {
      logger.error('token 未能保存', { error })
      this.#forgetStored()
    }
  }

  clear(): void {
    this.#forgetStored()
    this.#unstoredToken = null
    logger.debug('token 已清除', { hasToken: false })
  }

  #forgetStored(): void {
    try {
      this.#store.delete('encryptedToken')
    } catch {
      // A full disk takes no new text, but lets go of the old one.
      rmSync(this.#store.path, { force: true })
    }
  }

  get #store(): Conf<SessionFile> {
    this.#file ??= openJsonStore<SessionFile>('lumora-vovudur-auth', {})
    return this.#file
  }
}

export const authTokenStore = new AuthTokenStore()
