import type { World } from '../world'
import { levelIcon } from './levels'
import type { User } from './records'
import { userOf } from './rules'

export const onlineStatusNames = ['离线', '在线', '游戏中']

/** What lists show of a user. */
export function briefOf(world: World, uid: number) {
  const user = userOf(world, uid)
  const { im_user_id, custom_id, nickname, avatar, gender, level } = user
  const online_status = visibleStatus(world, user)
  return {
    uid,
    im_user_id,
    custom_id,
    nickname,
    avatar,
    gender,
    level,
    level_name: `荣誉 ${level} 级`,
    level_icon: levelIcon(world, level),
    online_status,
    online_status_name: onlineStatusNames[online_status],
    club: clubBriefOf(world, user),
  }
}

/** The club that a user works for. */
export function clubBriefOf({ clubs }: World, { club_id }: User) {
  const club = clubs.get(club_id)
  return club ? { id: club.id, name: club.name, custom_id: club.custom_id } : null
}

/** An invisible user looks offline to everybody else. */
const visibleStatus = ({ accounts }: World, { uid, online_status }: User) =>
  accounts.get(uid)?.online_mode === 1 ? 0 : online_status
