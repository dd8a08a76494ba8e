/*
 * Builds what is shown of a person, from the short record in lists to the full profile and the
 * owner's private view. A person is spread over the world: the user holds the public part, the
 * account the private part, and a talent record exists only for some. The two lookups for user and
 * account refuse an unknown uid, while a missing club or talent is merely left empty. Other
 * modules add their own fields on top of these records.
 */
import type { Account, Talent, User } from '../records/people'
import type { World } from '../world'
import { Refusal } from './call'
import { levelIcon, levelOf, vipOf } from './levels'

/**
 * The position is the online_status number, 0 to 2.
 */
const onlineStatusNames = ['离线', '在线', '游戏中']

/** What lists show of a user. */
export function briefOf(world: World, uid: number) {
  const user = userOf(world, uid)
  const { im_user_id, custom_id, nickname, avatar, gender, level } = user
  // The status and its name both come from this one value. Reading user.online_status for either
  // of them would give away a user whose online_mode is 1.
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
    club: clubOf(world, user),
  }
}

export function userOf({ users }: World, uid: number) {
  const user = users.get(uid)
  if (!user) throw new Refusal('用户不存在')
  return user
}

export function accountOf({ accounts }: World, uid: number) {
  const account = accounts.get(uid)
  if (!account) throw new Refusal('用户不存在')
  return account
}

/**
 * No club is an ordinary case here and gives null, unlike the lookup of the same name in clubs.ts,
 * which refuses.
 */
function clubOf({ clubs }: World, { club_id }: User) {
  const club = clubs.get(club_id)
  return club ? { id: club.id, name: club.name, custom_id: club.custom_id } : null
}

/** An invisible user looks offline to everybody else. */
const visibleStatus = ({ accounts }: World, { uid, online_status }: User) =>
  accounts.get(uid)?.online_mode === 1 ? 0 : online_status

/** What a user wears, with the pictures of the avatar frame. */
export function appearanceOf({ catalogue }: World, { equipped }: Account) {
  // With no matching frame in the catalogue both pictures are empty texts, so readers always find
  // the two fields.
  const frame = catalogue.find((item) => item.catalog_id === equipped.avatar_frame_id)
  return {
    ...equipped,
    avatar_frame_static: frame?.preview_url ?? '',
    avatar_frame_animated: frame?.preview_anim_url ?? '',
  }
}

/** A user's profile as the viewer sees it. */
export function profileOf(world: World, uid: number, viewer: User) {
  // The whole user is spread first and briefOf second, so the masked online_status replaces the
  // stored one. The other way round an invisible user would show up as online.
  const user = userOf(world, uid)
  const account = accountOf(world, uid)
  const talent = world.talents.get(uid)
  // The two flags look at the bond from both ends: here the profile's owner lists the viewer,
  // below the viewer lists the owner. is_mutual is 1 if both hold, 0 if one does, and is absent if
  // neither does.
  const isTeammate = account.teammates.some((mate) => mate.uid === viewer.uid)
  const asked = accountOf(world, viewer.uid).teammates.some((mate) => mate.uid === uid)
  return {
    ...user,
    ...briefOf(world, uid),
    appearance: appearanceOf(world, account),
    age: user.birthday ? new Date().getFullYear() - Number(user.birthday.slice(0, 4)) : '',
    hobbies: user.hobbies.split(',').flatMap((id) => hobbies[Number(id) - 1]?.[0] ?? []),
    member_level: user.level,
    vip: vipOf(world, user),
    ...((isTeammate || asked) && { is_mutual: isTeammate && asked ? 1 : 0 }),
    talent: talent && talentBriefOf(world, talent, viewer),
  }
}

function talentBriefOf(world: World, talent: Talent, viewer: User) {
  const { id, uid, club_id, order_count, good_rate } = talent
  // This is the club of the talent record, found by its own club_id; the club in briefOf is found
  // by the user's.
  const club = world.clubs.get(club_id)
  return {
    id,
    club_id,
    club_name: club?.name,
    club_logo: club?.logo,
    club_cover: club?.cover,
    club_is_official: club?.is_official === 1,
    game_categories: gameNamesOf(world, talent),
    order_count,
    good_rate,
    is_follow: accountOf(world, viewer.uid).followed_talents.has(uid) ? 1 : 0,
  }
}

/**
 * Several skills in one game name it once, since the Set drops repeats and keeps the order of the
 * skills.
 */
export const gameNamesOf = ({ services }: World, { skills }: Talent) =>
  [...new Set(skills.map(({ service_id }) => services.get(service_id)?.game_name))].join('、')

/** A user's own record, with what nobody else sees. */
export function ownProfileOf(world: World, user: User, account: Account) {
  // The password goes no further than pwd_status, which tells only whether one is set. The online
  // status is the stored one, so owners still see it while invisible.
  const { online_mode, mobile, country_code, auth_status, password } = account
  return {
    ...user,
    online_mode,
    online_mode_name: online_mode === 1 ? '隐身' : '在线',
    online_status_name: onlineStatusNames[user.online_status],
    mobile,
    country_code,
    auth_status,
    pwd_status: password ? 1 : 0,
    audio_audit_status: 2,
    appearance: appearanceOf(world, account),
    club: clubOf(world, user),
    vip: levelOf(world, user).vip,
  }
}

/**
 * A user stores hobbies as places in this list counted from 1, joined by commas: "1,3" reads 打游戏
 * and 听音乐. Reordering changes everybody's hobbies, and a number outside the list is dropped.
 */
export const hobbies: [name: string, emblem: string][] = [
  ['打游戏', 'gamepad'],
  ['看电影', 'film'],
  ['听音乐', 'note'],
  ['唱歌', 'mic'],
  ['画画', 'brush'],
  ['追剧', 'heart'],
  ['旅行', 'plane'],
  ['健身', 'dumbbell'],
  ['烘焙', 'cake'],
  ['撸猫', 'cat'],
]
