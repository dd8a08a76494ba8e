import type { Pages } from '../outside/pages'

export const profilePages: Pages = {
  invite: (_, query) => [
    '邀请你来澄野',
    `<p>邀请码</p><output>${escaped(query.get('code'))}</output>`,
  ],
  vip: () => ['会员权益', '<p>等级越高，专属标识、折扣与客服权益越多。</p>'],

  /** Opened from the QR code of the real-name gate: whoever opens it is verified. */
  'real-name': (world, query) => {
    const account = world.accounts.get(Number(query.get('uid')))
    if (account) account.auth_status = 1
    return ['实名认证', '<p>认证已通过，请回到客户端。</p>']
  },
}

const escaped = (text: string | null) =>
  (text ?? '').replace(/[&<>"]/g, (letter) => `&#${letter.charCodeAt(0)};`)
