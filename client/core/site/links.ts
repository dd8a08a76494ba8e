import { buildSettings } from '@/shared/buildSettings'
import { getAppBridge } from '../bridge/appBridge'
import { showToast } from '../http/toast'
import { useAppStore } from '../stores/app'

const withoutSlash = (base: string) => base.replace(/\/+$/, '')
const helpPage = (base: string, type: string) =>
  `${withoutSlash(base)}/help/index.html?type=${type}`

/** Help pages that exist even when the site configuration doesn't name them. */
const builtInHelp = new Set(['wallet', 'xbtx', 'dckxy'])

export const inviteSloganText = '>邀请新用户领50钻石，邀请用户下单获得返利<'

async function configuredHelp(type: string): Promise<string> {
  const config = await useAppStore().ensureSiteConfig()
  return config?.helps?.[type]?.trim() ?? ''
}

/** Opens a page in the system's browser; false when it couldn't, which the user has been told. */
export async function openSiteLink(address: string, label = '页面'): Promise<boolean> {
  const url = address.trim()
  if (!url) {
    showToast(`暂未配置${label}地址`, 'info')
    return false
  }
  const opened = Boolean(await getAppBridge()?.app.openExternal(url))
  if (!opened) showToast(`无法打开${label}，请检查链接是否为 https`, 'error')
  return opened
}

export async function openHelpLink(type: string, label: string): Promise<boolean> {
  const builtIn = builtInHelp.has(type) ? helpPage(buildSettings.apiBase, type) : ''
  return openSiteLink((await configuredHelp(type)) || builtIn, label)
}

export const openRechargeAgreement = () => openHelpLink('wallet', '钻石充值协议')
export const openWithdrawRules = () => openHelpLink('xbtx', '心币提现规则')
export const openStoreCardAgreement = () => openHelpLink('dckxy', '店存卡服务协议')
export const openInviteActivityRules = () =>
  openSiteLink(helpPage(buildSettings.secondHelpBase, 'yqylhd'), '活动规则')
export const openRankRules = () =>
  openSiteLink(helpPage(buildSettings.secondHelpBase, 'rankrules'), '榜单规则')

/** The activity page is shown inside the client, so it's only named here. */
export const resolveActivityUrl = async (): Promise<string> =>
  (await configuredHelp('activity')) || helpPage(buildSettings.apiBase, 'hd')
