import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { getSiteConfig } from '../api/site'
import { type FakeAppBridge, installFakeAppBridge } from '../bridge/testing/fakeAppBridge'
import { ApiError } from '../http/apiError'
import { showToast } from '../http/toast'
import * as links from './links'

vi.mock('../api/site')
vi.mock('../http/toast')

const api = 'http://127.0.0.1:9/api'
const second = 'http://127.0.0.1:9/help-two'
let bridge: FakeAppBridge

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
  bridge = installFakeAppBridge({
    app: { openExternal: async (url) => url.startsWith('http') },
  })
  vi.mocked(getSiteConfig).mockResolvedValue({ helps: { xbtx: ' https://rules/xbtx ' } })
})
const opened = () => bridge.app.openExternal.mock.calls.flat()
const told = () => vi.mocked(showToast).mock.calls

test.each([
  [links.openRechargeAgreement, `${api}/help/index.html?type=wallet`],
  [links.openWithdrawRules, 'https://rules/xbtx'],
  [links.openStoreCardAgreement, `${api}/help/index.html?type=dckxy`],
  [links.openInviteActivityRules, `${second}/help/index.html?type=yqylhd`],
  [links.openRankRules, `${second}/help/index.html?type=rankrules`],
])('%o opens %s', async (open, address) => {
  expect(await open()).toBe(true)
  expect(opened()).toEqual([address])
})

test('a help page that nobody names says so and opens nothing', async () => {
  expect(await links.openHelpLink('report', '举报说明')).toBe(false)
  expect([opened(), told()]).toEqual([[], [['暂未配置举报说明地址', 'info']]])
})

test('an address that the system refuses says so', async () => {
  expect(await links.openSiteLink('ftp://files', '活动')).toBe(false)
  expect(told()).toEqual([['无法打开活动，请检查链接是否为 https', 'error']])
})

test('without the site configuration nothing opens and the failure is handed on', async () => {
  const failure = new ApiError(-1, '网络异常')
  vi.mocked(getSiteConfig).mockRejectedValue(failure)
  await expect(links.openRechargeAgreement()).rejects.toBe(failure)
  await expect(links.resolveActivityUrl()).rejects.toBe(failure)
  expect([opened(), told()]).toEqual([[], []])
})
