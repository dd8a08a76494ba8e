import { createHmac } from 'node:crypto'
import type { World } from './world'

/** The same in every run, so that a session survives a restart of the platform. */
const signingKey = 'local platform'

const seal = (text: string) => createHmac('sha256', signingKey).update(text).digest('hex')

export function issueToken({ accounts }: World, uid: number) {
  const claim = `${uid}.${accounts.get(uid)?.session_round}`
  return `${claim}.${seal(claim)}`
}

/** The uid of a token's owner; none for a token that is forged or was revoked. */
export function uidOfToken(world: World, token: string | undefined) {
  const uid = Number(token?.split('.')[0])
  return world.accounts.has(uid) && token === issueToken(world, uid) ? uid : undefined
}

export const messagingAppId = 1_400_000_001

/** The credential with which a client signs in to messaging and to the realtime service. */
export function issueUserSig(userId: string, lifetime = 7 * 24 * 3600) {
  const expire_at = Math.floor(Date.now() / 1000) + lifetime
  const claim = `${userId}.${expire_at}`
  return { user_id: userId, user_sig: `${claim}.${seal(claim)}`, expire_at }
}

export function isUserSigValid(userId: string, userSig: string) {
  const expiry = Number(userSig.split('.')[1])
  const claim = `${userId}.${expiry}`
  return expiry > Date.now() / 1000 && userSig === `${claim}.${seal(claim)}`
}
