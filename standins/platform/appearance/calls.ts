import { type Calls, open } from '../api/call'

export const appearanceCalls: Calls = {
  'GET /catalog/published': open(({ world }) => ({
    updated_at: '2026-01-01 00:00:00',
    items: world.catalogue,
  })),

  'GET /user/appearance': ({ account }) => ({ equipped: account.equipped }),
}
