import type { RoomMemberView } from '@/client/im/model/chatTypes'

/** Changes when the floating window has to show the members anew. */
export const floatingMembersSignature = (members: readonly RoomMemberView[]): string =>
  members
    .map(({ id, onMic, micPosition, name, avatar }) =>
      [id, onMic ? 1 : 0, micPosition, name, avatar].join(':'),
    )
    .join('|')
