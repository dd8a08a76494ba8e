import { getAppBridge } from '@/client/core/bridge/appBridge'
import { createLogger } from '@/client/core/log/logger'
import { useUserStore } from '@/client/core/stores/user'
import type { BridgeDispatch, BridgeUserInfo } from '@/shared/ipc/BridgeIpc'
import { errorText } from '@/shared/utils/errorText'

const logger = createLogger('Bridge')

/** Answers what the platform's web pages ask about the signed-in user. */
export function bindBridgeResponder(): void {
  const bridge = getAppBridge()?.bridge
  if (!bridge) return
  bridge.onRequest(handleBridgeRequest)
  logger.debug('桥请求应答已绑定')
}

export async function handleBridgeRequest({ requestId, method }: BridgeDispatch): Promise<void> {
  const respond = getAppBridge()?.bridge.respond
  try {
    respond?.({ requestId, ok: true, data: await answer(method) })
  } catch (failure) {
    const error = errorText(failure)
    logger.warn('桥请求处理失败', { method, error })
    respond?.({ requestId, ok: false, error })
  }
}

async function answer(method: BridgeDispatch['method']): Promise<unknown> {
  if (method === 'getUserInfo') return buildBridgeUserInfo()
  if (method === 'isRealNameVerified') {
    return { verified: useUserStore().profile?.auth_status === 1 }
  }
  throw new Error(`不支持的桥方法: ${method}`)
}

export async function buildBridgeUserInfo(): Promise<BridgeUserInfo> {
  const user = useUserStore()
  const { profile } = user
  if (!profile) throw new Error('用户资料未就绪')
  if (!user.levelInfo) {
    await user
      .refreshLevelInfo({ silent: true })
      .catch(() => logger.warn('按需拉取等级信息失败，getUserInfo 等级返回 null'))
  }
  const level = user.levelInfo
  return {
    userId: profile.uid,
    nickname: profile.nickname,
    avatar: profile.avatar,
    mobile: profile.mobile,
    customId: profile.custom_id,
    level: level && {
      level: level.level,
      levelName: level.level_name,
      levelIcon: level.level_icon,
      levelExp: level.level_exp,
      nextLevelExp: level.next_level_exp,
      expToNext: level.exp_to_next,
    },
  }
}
