import { delay } from '@/shared/utils/delay'
import { getAppBridge, toPlain } from '../bridge/appBridge'
import { keepTrying } from '../http/keepTrying'
import { onceOnline } from '../http/onceOnline'
import { createLogger, logError } from '../log/logger'
import type { ImActionName, ImAnswer, ImPayload, ImSent } from './actions'
import { getImUserSig } from './chatApi'
import { failureText, mapImError } from './errors'
import { onImConnectionChanged, onImEventType, onImKickedOut } from './events'
import { toImUserIdLike } from './ids'
import { isSignatureFresh } from './signature'
import { useImStore } from './store'
import { ImAction, type ImCredential, ImEventType } from './vocabulary'

const notLoggedIn = 'IM 未登录'
const notReady = 'ImHost 未就绪'
/** The IM host's page may take longer to start than this one. After that nobody waits for it. */
const hostStartEnd = performance.now() + 10_000

const logger = createLogger('IM')

/** As whom the IM host is logged in, as far as this page knows; empty when it must log in again. */
let loggedInUserId = ''
let runningLogin: Promise<ImCredential> | null = null
let followsConnection = false
let loginsEnded = false

/** Only these windows log in, join and quit groups, and send signals. */
export function isImWindow(): boolean {
  return ['main', 'message'].includes(getAppBridge()?.role ?? '')
}

/**
 * After a kick, and from the beginning of a logout, this page logs in no more: it would throw out
 * the client that has taken the account over.
 */
export function endImLogins(): void {
  loginsEnded = true
}

function refuseEndedLogin(): void {
  if (loginsEnded) throw new Error(notLoggedIn)
}

export const getImCredential = (): ImCredential | null => useImStore().credential

export function getImUserId(): string {
  const credential = getImCredential()
  return credential?.user_id || credential?.im_user_id || loggedInUserId
}

/** A peer is addressed in the style of the own account: "dev_t_7" writes to "dev_t_12". */
export const toPeerImUserId = (id: string): string => toImUserIdLike(id, getImUserId())

export async function ensureImLogin(): Promise<ImCredential | null> {
  if (!isImWindow()) return null
  followConnection()
  const credential = getImCredential()
  if (credential && isValid(credential)) return credential
  runningLogin ??= logInForAll()
  return runningLogin
}

async function logInForAll(): Promise<ImCredential> {
  try {
    return await refreshImLogin()
  } catch (error) {
    logError(logger, error, { step: 'ensureImLogin' })
    throw error
  } finally {
    runningLogin = null
  }
}

const isValid = (credential: ImCredential): boolean =>
  loggedInUserId !== '' && credential.user_id === loggedInUserId && isSignatureFresh(credential)

/** Logs the IM host in with a fresh credential. Every login of this page comes through here. */
export async function refreshImLogin(): Promise<ImCredential> {
  refuseEndedLogin()
  const credential = await getImUserSig({ silent: true })
  useImStore().setCredential(credential)
  loggedInUserId = ''
  const { sdk_app_id, user_id, user_sig, expire_at } = credential
  const { userId } = await logInOnceStarted({ sdk_app_id, user_id, user_sig, expire_at })
  loggedInUserId = userId
  logger.info('IM 会话已就绪', { userId, sdkAppId: sdk_app_id, expireAt: expire_at })
  return credential
}

/** On a busy machine the first login comes before the IM host takes requests. */
async function logInOnceStarted(login: ImPayload<'login'>): Promise<ImAnswer<'login'>> {
  for (;;) {
    refuseEndedLogin()
    try {
      return await askImHost(ImAction.LOGIN, login)
    } catch (error) {
      if (!failureText(error).includes(notReady) || performance.now() >= hostStartEnd) throw error
    }
    await delay(200)
  }
}

export async function ensureImLogout(): Promise<void> {
  if (!isImWindow()) return
  // One that is under way would bring the account back behind the logout.
  await runningLogin?.catch(() => undefined)
  try {
    await askImHost(ImAction.LOGOUT)
  } finally {
    useImStore().reset()
    loggedInUserId = ''
  }
}

/** Sends an action to the IM host, logged in; fails with an error that can be shown. */
export async function imRequest<Name extends ImActionName>(
  action: Name,
  ...sent: ImSent<Name>
): Promise<ImAnswer<Name>> {
  try {
    await ensureImLogin()
    return await askImHost(action, ...sent)
  } catch (error) {
    if (loginsEnded || !isImWindow() || !failureText(error).includes(notLoggedIn))
      throw mapImError(error)
  }

  logger.warn('IM 宿主会话失效，尝试重新登录', { action })
  loggedInUserId = ''
  try {
    await refreshImLogin()
    return await askImHost(action, ...sent)
  } catch (error) {
    throw mapImError(error)
  }
}

/** Straight to the IM host: no login, no retry, and its failure as it is. */
export async function askImHost<Name extends ImActionName>(
  action: Name,
  ...[payload]: ImSent<Name>
): Promise<ImAnswer<Name>> {
  const bridge = getAppBridge()
  if (!bridge) throw new Error(notReady)
  return (await bridge.im.request(action, toPlain(payload))) as ImAnswer<Name>
}

/**
 * After a lost line the next request logs in again, to a new host this page does at once, and after a
 * kick nobody does.
 */
function followConnection(): void {
  if (followsConnection) return
  followsConnection = true
  onImConnectionChanged(({ status }) => {
    if (status === 'offline' || status === 'kicked') loggedInUserId = ''
    if (status === 'offline') renewSignature()
  })
  onImKickedOut(() => {
    loggedInUserId = ''
    endImLogins()
  })
  onImEventType(ImEventType.HOST_READY, () => {
    loggedInUserId = ''
    void logInAgain()
  })
  // Nobody may ask for anything in days, and a line lost with an ended signature stays lost.
  setInterval(renewSignature, 60_000)
}

function renewSignature(): void {
  const credential = getImCredential()
  if (!credential || isSignatureFresh(credential)) return
  ensureImLogin().catch((failure) => onceOnline(failure, renewSignature))
}

/** Until that is done, the user hears of no message. */
async function logInAgain(): Promise<void> {
  await ensureImLogin().catch(() => undefined)
  await keepTrying(ensureImLogin, () => !loggedInUserId && !loginsEnded)
}
