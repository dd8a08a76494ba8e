import type { World } from '../world'
import { accountOf } from './rules'

export const profileControl = (world: World) => ({
  /** Ends the audit of all photos that still wait for it: 2 passed, 3 refused. */
  auditPhotos: ({ uid, status, error = '' }: { uid: number; status: 2 | 3; error?: string }) => {
    for (const photo of accountOf(world, uid).photos) {
      if (photo.audit_status < 2) Object.assign(photo, { audit_status: status, audit_error: error })
    }
  },

  /** Ends the audit of a voice line in the same way. */
  auditVoiceLine: ({ uid, status, error = '' }: { uid: number; status: 2 | 3; error?: string }) => {
    Object.assign(accountOf(world, uid), { audio_audit_status: status, audio_audit_error: error })
  },
})
