import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type * as Electron from 'electron'
import { userDataFolder } from './paths'

const cipher = 'aes-256-gcm'
const startLength = 12
const tagLength = 16

/** The system's key ring is replaced by a key in the user's folder that only the owner can read. */
function key(): Buffer {
  const file = join(userDataFolder(), 'safe-storage.key')
  if (!existsSync(file)) {
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, randomBytes(32), { mode: 0o600 })
  }
  return readFileSync(file)
}

export const safeStorage: Pick<
  Electron.SafeStorage,
  'isEncryptionAvailable' | 'encryptString' | 'decryptString'
> = {
  isEncryptionAvailable: () => true,

  encryptString(text: string): Buffer {
    const start = randomBytes(startLength)
    const encryption = createCipheriv(cipher, key(), start)
    const hidden = Buffer.concat([encryption.update(text, 'utf8'), encryption.final()])
    return Buffer.concat([start, encryption.getAuthTag(), hidden])
  },

  /** Throws when the bytes were not encrypted here, or have been changed since. */
  decryptString(bytes: Buffer): string {
    const start = bytes.subarray(0, startLength)
    const decryption = createDecipheriv(cipher, key(), start)
    decryption.setAuthTag(bytes.subarray(startLength, startLength + tagLength))
    const hidden = bytes.subarray(startLength + tagLength)
    return Buffer.concat([decryption.update(hidden), decryption.final()]).toString('utf8')
  },
}
