import { z } from 'zod'
import { event, request, sync } from './channel'

export interface AuthSession {
  token: string | null
}

export const authIpc = {
  getSession: sync<AuthSession>('auth:get-session'),
  setSession: request()('auth:set-session', {
    payload: z.object(
      { token: z.string('invalid auth token').trim().min(1, 'invalid auth token') },
      'invalid auth session payload',
    ),
  }),
  logout: request()('auth:logout'),
  enterMain: request()('auth:enter-main'),
  returnToAuth: request()('auth:return-to-auth'),
  sessionChanged: event<AuthSession>('auth:session-changed'),
  /** Answers whether the main window is there to sign out. */
  tellSessionLost: request<boolean>()('auth:tell-session-lost', { from: ['message'] }),
  sessionLost: event('auth:session-lost'),
}
