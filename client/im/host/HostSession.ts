import type { ImCheckedPayload } from '@/client/core/im/actions'
import { isSignatureFresh } from '@/client/core/im/signature'
import { ImEventType } from '@/client/core/im/vocabulary'
import { createLogger } from '@/client/core/log/logger'
import { delay } from '@/shared/utils/delay'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { RawMessageCache } from './RawMessageCache'
import { create, EVENT, type ImSdk } from './sdk'
import { followSdk } from './sdkEvents'

const logger = createLogger('IM')

type Login = ImCheckedPayload<'login'>

/** The SDK may take no calls between its login and that event. */
function untilReady(sdk: ImSdk): Promise<void> {
  const ready = new Promise<void>((resolve) => {
    const end = () => {
      sdk.off(EVENT.SDK_READY, end)
      resolve()
    }
    sdk.on(EVENT.SDK_READY, end)
  })
  return Promise.race([ready, delay(10_000)])
}

/** The one SDK instance of the client and who is logged in with it. */
export class HostSession {
  /** Room groups: their conversations never show in the conversation list. */
  readonly publicGroups = new Set<string>()
  readonly rawMessageCache = new RawMessageCache()
  private sdk: ImSdk | null = null
  private sdkAppId = 0
  private userId = ''
  /** When the signature that the SDK works with ends. */
  private expireAt: Login['expire_at']
  private unfollow = () => {}
  private readonly inTurn = createSerialQueue()

  constructor(readonly emit: (type: ImEventType, data?: unknown) => void) {}

  /** The SDK, as long as somebody is logged in. */
  get loggedInSdk(): ImSdk {
    if (!this.sdk || !this.userId) throw new Error('IM 未登录')
    return this.sdk
  }

  /** Two windows may log in at the same moment: the second finds it done. */
  login(login: Login): Promise<{ userId: string }> {
    return this.inTurn(() => this.logInAs(login))
  }

  logout(): Promise<void> {
    return this.inTurn(async () => {
      if (!this.sdk || !this.userId) return
      await this.sdk.logout()
      this.forgetUser()
      this.emit(ImEventType.CONNECTION, { status: 'offline' })
    })
  }

  /** After a kick the groups stay known, for the same user usually comes back. */
  forgetLogin(): void {
    this.userId = ''
  }

  async destroy(): Promise<void> {
    const { sdk } = this
    this.unfollow()
    this.sdk = null
    this.forgetUser()
    await sdk?.destroy()
  }

  private async logInAs(login: Login): Promise<{ userId: string }> {
    const { sdk_app_id, user_id, user_sig, expire_at } = login
    const sdk = await this.sdkFor(sdk_app_id)
    const isLoggedIn = this.userId === user_id || sdk.getLoginUser() === user_id
    if (!isLoggedIn || this.isRenewal(login)) {
      this.emit(ImEventType.CONNECTION, { status: 'connecting' })
      const ready = isLoggedIn ? undefined : untilReady(sdk)
      await sdk.login({ userID: user_id, userSig: user_sig })
      await ready
      this.expireAt = expire_at
      logger.info('IM 登录成功', { userId: user_id, sdkAppId: sdk_app_id })
    }
    this.userId = user_id
    this.emit(ImEventType.CONNECTION, { status: 'online' })
    return { userId: user_id }
  }

  /** The SDK opens a lost line again with the signature it has, so that one must not end. */
  private isRenewal(login: Login): boolean {
    return !isSignatureFresh({ expire_at: this.expireAt }) && isSignatureFresh(login)
  }

  private async sdkFor(appId: number): Promise<ImSdk> {
    if (this.sdk && this.sdkAppId === appId) return this.sdk
    await this.destroy()
    const sdk = create({ SDKAppID: appId })
    sdk.setLogLevel(1)
    this.sdk = sdk
    this.sdkAppId = appId
    this.unfollow = followSdk(sdk, this)
    return sdk
  }

  private forgetUser(): void {
    this.userId = ''
    this.publicGroups.clear()
    this.rawMessageCache.clear()
  }
}
