import type { MemberCalls } from './call'

export const appearanceCalls: MemberCalls = {
  'GET /user/appearance': ({ account }) => ({ equipped: account.equipped }),
}
