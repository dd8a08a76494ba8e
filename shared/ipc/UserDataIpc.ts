/*
 * Channels through which pages read and patch preferences, account memory and machine settings,
 * and switch or clear the user context. The three settings families share one shape: `get` and
 * `patch` answer with the same record type, and `changed` pushes that type to pages.
 */
import { z } from 'zod'
import { type AccountMemory, accountMemoryPatchSchema } from '../settings/accountMemorySchema'
import { type MachineSettings, machineSettingsPatchSchema } from '../settings/machineSettings'
import { type Preferences, preferencesPatchSchema } from '../settings/preferencesSchema'
import { event, oneWay, request } from './channel'

/**
 * A patch sent without a payload counts as `{}`. The default does not cover null, which goes to
 * the schema as it is.
 */
export const preferencesIpc = {
  get: request<Preferences>()('preferences:get'),
  patch: request<Preferences>()('preferences:patch', {
    payload: preferencesPatchSchema.default({}),
    refusal: 'invalid preferences patch payload',
  }),
  changed: event<Preferences>('preferences:changed'),
}

/**
 * The payload of `switch` is strict: `uid` '1' fits, the number 1 does not, and a further field
 * refuses the call.
 */
export const userContextIpc = {
  switch: request<{ ok: true }>()('user-context:switch', {
    payload: z.strictObject({ uid: z.string(), isDev: z.boolean() }),
    refusal: 'user-context:switch 参数无效',
  }),
  clear: request<{ ok: true }>()('user-context:clear'),
  isEmpty: request<boolean>()('user-context:is-empty'),
}

export const accountMemoryIpc = {
  get: request<AccountMemory>()('account-memory:get'),
  patch: request<AccountMemory>()('account-memory:patch', {
    payload: accountMemoryPatchSchema.default({}),
    refusal: 'account-memory:patch 参数无效',
  }),
  changed: event<AccountMemory>('account-memory:changed'),
}

/**
 * `patch` has no default here, so a missing payload meets the schema as undefined.
 */
export const machineIpc = {
  get: request<MachineSettings>()('machine:get'),
  patch: request<MachineSettings>()('machine:patch', {
    payload: machineSettingsPatchSchema,
    refusal: 'machine:patch 参数无效',
  }),
  changed: event<MachineSettings>('machine:changed'),
}

const ownRecord = z.enum(['balance', 'appearance'])
export type OwnRecord = z.infer<typeof ownRecord>

/** What a window has found changed of its user's money and looks: the other one reads it again. */
export const ownRecordIpc = {
  tellChanged: oneWay('own-record:tell-changed', {
    from: ['main', 'message'],
    payload: ownRecord,
  }),
  changed: event<OwnRecord>('own-record:changed'),
}
