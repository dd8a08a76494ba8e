import { until } from '@vueuse/core'
import { ref } from 'vue'
import type { ImCheckedPayload } from '@/client/core/im/actions'
import { isSignatureFresh } from '@/client/core/im/signature'
import { ImEventType } from '@/client/core/im/vocabulary'
import { createLogger } from '@/client/core/log/logger'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import { RawMessageCache } from './RawMessageCache'
import { create, type ImSdk } from './sdk'
import { followSdk } from './sdkEvents'

const logger = createLogger('IM')

type Login = ImCheckedPayload<'login'>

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
  /** The SDK's last word: it takes no calls without a line, and may take none right after a login. */
  private readonly isReady = ref(false)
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

  setReady(isReady: boolean): void {
    this.isReady.value = isReady
    this.tellConnection()
  }

  /** After a kick the groups stay known, for the same user usually comes back. */
  forgetLogin(): void {
    this.userId = ''
  }

  get isSignatureOver(): boolean {
    return !isSignatureFresh({ expire_at: this.expireAt }, 0)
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
      // Whoever is logged in may hear no second "ready".
      if (!isLoggedIn) this.isReady.value = false
      await sdk.login({ userID: user_id, userSig: user_sig })
      await until(this.isReady).toBe(true, { timeout: 10_000 })
      this.expireAt = expire_at
      logger.info('IM 登录成功', { userId: user_id, sdkAppId: sdk_app_id })
    }
    this.userId = user_id
    this.tellConnection()
    return { userId: user_id }
  }

  private tellConnection(): void {
    this.emit(ImEventType.CONNECTION, { status: this.isReady.value ? 'online' : 'offline' })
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
