import {
  numbersOf,
  type RawRecord,
  readNumber,
  readObject,
  textsOf,
  trimmedText,
} from '@/client/core/api/readers'
import type { UserInfo } from '@/client/core/api/userRecords'
import type { TeammateRelation } from './teammateRelation'

/** What anybody may see of a user, and of the talent that they may be. */
export type PublicProfile = ReturnType<typeof toPublicProfile>
export function toPublicProfile(user: UserInfo) {
  const record: RawRecord = { ...user }
  const hobbies: unknown[] = Array.isArray(record.hobbies) ? record.hobbies : []
  const talent = readObject(user.talent)
  return {
    ...numbersOf(record, 'uid', 'gender', 'age', 'emotion_status', 'member_level'),
    ...numbersOf(record, 'online_status', 'follow_count', 'fans_count'),
    ...textsOf(record, 'nickname', 'avatar', 'cover', 'im_user_id', 'school', 'signature'),
    ...textsOf(record, 'audio_url', 'online_status_name'),
    is_dev: Boolean(user.is_dev),
    hobbies: hobbies.map(trimmedText).filter(Boolean),
    vip: user.vip,
    rank_title: user.rank_title,
    frame: {
      avatarFrameStatic: user.avatar_frame_static,
      avatarFrameAnimated: user.avatar_frame_animated,
      avatarFrameId: user.avatar_frame_id,
      appearance: record.appearance,
    },
    relation: relationOf(record.is_mutual),
    talent: talent && {
      ...numbersOf(talent, 'id', 'club_id', 'club_is_official', 'is_follow'),
      ...numbersOf(talent, 'order_count', 'good_rate'),
      /** `game_categories` are names in one text. */
      ...textsOf(talent, 'club_name', 'club_cover', 'club_logo', 'game_categories'),
    },
  }
}

function relationOf(isMutual: unknown): TeammateRelation {
  const mutual = readNumber(isMutual)
  if (mutual !== undefined) return mutual === 1 ? 1 : 0
}
