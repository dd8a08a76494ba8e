/*
 * Renders the page that shows an account's share package and offers the others, each button being
 * a link back to the page with a type.
 */
import type { Pages } from '../outside/pages'
import { packageOf, sharePackages } from './packages'

export const sharePages: Pages = {
  /** Whoever presses a button has bought that package. */
  'share-package': ({ accounts }, query) => {
    const uid = Number(query.get('uid'))
    const account = accounts.get(uid)
    if (!account) return ['屏幕分享会员', '<p>请在客户端内打开本页。</p>']
    // Without a type, Number(null) gives 0 and the account keeps its package.
    account.share_package = Number(query.get('type')) || account.share_package
    const buttons = sharePackages.map(
      ({ package_type, package_name }) =>
        `<a class="button" href="?uid=${uid}&type=${package_type}">${package_name}</a>`,
    )
    const { package_name, description } = packageOf(account.share_package)
    return [
      '屏幕分享会员',
      `<output>${package_name}</output><p>${description}</p>${buttons.join('')}`,
    ]
  },
}
