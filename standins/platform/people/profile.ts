/*
 * Builds the two detailed views of a user, one for a viewer and one for the user in person. Both
 * start from the whole user record and lay further fields over it, so a new field on User reaches
 * both unless it is overridden here.
 */
import { appearanceOf } from '../appearance/views'
import { talentBriefOf } from '../talents/views'
import type { Account, World } from '../world'
import { levelOf, vipOf } from './levels'
import type { User } from './records'
import { accountOf, userOf } from './rules'
import { briefOf, clubBriefOf, onlineStatusNames } from './views'

/** A user's profile as the viewer sees it. */
export function profileOf(world: World, uid: number, viewer: User) {
  const user = userOf(world, uid)
  const account = accountOf(world, uid)
  const talent = world.talents.get(uid)
  const viewerAccount = accountOf(world, viewer.uid)
  const isTeammate = account.teammates.some((mate) => mate.uid === viewer.uid)
  // The two flags read opposite lists. is_mutual is 1 if each has the other as a teammate, 0 if
  // only one does, and absent if neither does.
  const asked = viewerAccount.teammates.some((mate) => mate.uid === uid)
  // Later entries win, so briefOf has to follow user: it replaces online_status with the one that
  // hides invisible users. Age is a plain difference of years, whatever the month. Hobby ids count
  // from 1, so "1,3,6" picks the entries at 0, 2 and 5; an empty text or an unknown id adds
  // nothing.
  return {
    ...user,
    ...briefOf(world, uid),
    audio_url: account.audio_audit_status === 2 ? user.audio_url : '',
    appearance: appearanceOf(world, account),
    age: user.birthday ? new Date().getFullYear() - Number(user.birthday.slice(0, 4)) : '',
    hobbies: user.hobbies.split(',').flatMap((id) => hobbies[Number(id) - 1]?.[0] ?? []),
    member_level: user.level,
    vip: vipOf(world, user),
    ...((isTeammate || asked) && { is_mutual: isTeammate && asked ? 1 : 0 }),
    talent: talent && talentBriefOf(world, talent, viewerAccount),
  }
}

/** A user's own record, with what nobody else sees. */
export function ownProfileOf(world: World, user: User, account: Account) {
  // The password is reduced to pwd_status below and isn't returned itself.
  const { online_mode, rank_mode, mobile, country_code, auth_status, password } = account
  const { audio_audit_status, audio_audit_error } = account
  return {
    ...user,
    online_mode,
    rank_mode,
    online_mode_name: online_mode === 1 ? '隐身' : '在线',
    online_status_name: onlineStatusNames[user.online_status],
    mobile,
    country_code,
    auth_status,
    pwd_status: password ? 1 : 0,
    audio_audit_status,
    audio_audit_error,
    appearance: appearanceOf(world, account),
    club: clubBriefOf(world, user),
    vip: levelOf(world, user).vip,
  }
}

/**
 * A hobby's id is its place plus 1, and users store these ids, so reordering or removing entries
 * changes what existing profiles say.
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
