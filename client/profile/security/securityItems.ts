import { CreditCard, KeyRound, ScanFace, Smartphone } from '@lucide/vue'
import type { UserInfo } from '@/client/core/api/userRecords'
import { formatPhoneWithDialCode } from '@/client/core/phone/phone'

/** How safe the account is, and what can be done for it; an item without an action is settled. */
export function securityItemsOf(profile: UserInfo | null, bankCardCount: number) {
  const { auth_status, pwd_status, mobile = '', country_code = '' } = profile ?? {}
  const isVerified = auth_status === 1
  const hasPassword = pwd_status === 1
  return [
    {
      key: 'realAuth',
      label: '实名认证',
      description: '扫码完成人脸核身实名认证',
      icon: ScanFace,
      done: isVerified,
      value: isVerified ? '已实名' : '未实名',
      action: isVerified ? undefined : '认证',
    },
    {
      key: 'bankCards',
      label: '银行卡',
      description: '提现时会使用这里绑定的银行卡。',
      icon: CreditCard,
      done: bankCardCount > 0,
      value: bankCardCount > 0 ? `已绑定 ${bankCardCount} 张` : '未绑定',
      action: '管理',
    },
    {
      key: 'mobile',
      label: '手机换绑',
      description: '通过短信验证码更换绑定手机号',
      icon: Smartphone,
      done: Boolean(mobile),
      value: formatPhoneWithDialCode(mobile, country_code) || '未绑定',
      action: '换绑',
    },
    {
      key: 'password',
      label: '登录密码',
      description: '设置或修改账号登录密码',
      icon: KeyRound,
      done: hasPassword,
      value: hasPassword ? '已设置' : '未设置',
      action: hasPassword ? '修改' : '设置',
    },
  ] as const
}
