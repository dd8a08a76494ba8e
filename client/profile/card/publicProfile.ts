import {
  numbersOf,
  type RawRecord,
  readNumber,
  readObject,
  textsOf,
  trimmedText,
} from '@/client/core/api/readers'
import { splitTags } from '@/client/core/api/splitTags'
import type { UserInfo } from '@/client/core/api/userRecords'
import { formatCount } from '@/client/core/ui/formatCount'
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
    ...textsOf(record, 'custom_id', 'audio_url', 'online_status_name'),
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
      ...textsOf(talent, 'club_name', 'club_cover', 'club_logo'),
      games: [...new Set(splitTags(trimmedText(talent.game_categories), /[、,，]/))],
    },
  }
}

function relationOf(isMutual: unknown): TeammateRelation {
  const mutual = readNumber(isMutual)
  if (mutual !== undefined) return mutual === 1 ? 1 : 0
}

/** What is counted of a user; nothing to be proud of is a dash. */
export function profileCounts(profile?: PublicProfile) {
  const { order_count = 0, good_rate = 0 } = profile?.talent ?? {}
  const shown = (count = 0) => (count > 0 ? formatCount(count) : '-')
  return {
    关注: shown(profile?.follow_count),
    粉丝: shown(profile?.fans_count),
    订单: shown(order_count),
    好评: order_count > 0 && good_rate > 0 ? `${good_rate}%` : '-',
  }
}
