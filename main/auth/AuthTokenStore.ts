import { safeStorage } from 'electron'
import { openJsonStore, removeJsonStore } from '../store/openJsonStore'
import { createMainLogger } from '../utils/mainLogger'

const logger = createMainLogger('认证')

const storeName = 'lumora-vovudur-auth'

interface SessionFile {
  encryptedToken?: string
}

/** Keeps the session's token, on disk only as the system's secure storage encrypted it. */
export class AuthTokenStore {
  /** Whatever becomes of the disk, this holds as long as the process; undefined until it's read. */
  #token: string | null | undefined

  getToken(): string | null {
    if (this.#token === undefined) this.#token = readToken()
    return this.#token
  }

  setToken(text: string): void {
    const token = text.trim()
    if (!token) {
      this.clear()
      return
    }
    this.#token = token
    replaceStored(token)
  }

  clear(): void {
    this.#token = null
    replaceStored(null)
    logger.debug('token 已清除', { hasToken: false })
  }
}

const openStore = () => openJsonStore<SessionFile>(storeName, {})

function readToken(): string | null {
  const encrypted = openStore().get('encryptedToken')
  if (!encrypted || !safeStorage.isEncryptionAvailable()) return null
  try {
    return safeStorage.decryptString(Buffer.from(encrypted, 'base64'))
  } catch {
    logger.warn('token 解密失败', { hasToken: true, decryptFailed: true })
    return null
  }
}

function replaceStored(token: string | null): void {
  try {
    // First, for an older session mustn't come back when the disk doesn't take the new one.
    removeJsonStore(storeName)
    if (!token || !safeStorage.isEncryptionAvailable()) return
    openStore().set('encryptedToken', safeStorage.encryptString(token).toString('base64'))
    logger.debug('token 已保存', { hasToken: true })
  } catch (error) {
    logger.error('token 未能保存', { error })
  }
}

export const authTokenStore = new AuthTokenStore()
