/*
 * Shows the code last sent to the mobile number in the query, or a note that there is none.
 */
import type { Pages } from '../outside/pages'

export const signInPages: Pages = {
  sms: ({ smsCodes }, query) => {
    const mobile = query.get('mobile') ?? ''
    const code = smsCodes.get(mobile)
    return [
      '短信',
      code ? `<p>${mobile} 的验证码</p><output>${code}</output>` : '<p>没有短信。</p>',
    ]
  },
}
