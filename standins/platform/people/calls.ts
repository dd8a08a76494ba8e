/*
 * Answers the client's calls about profiles, photos, invitations and account settings, keyed by
 * method and path. Reads build their answer from the world, mostly through the view functions;
 * writes change the caller's user or account in place, so the next read shows them. What others
 * may see is mainly on the user, while audit states, photos and sign-in data are on the account.
 * Rules are checked before the change they guard, and a broken one is reported by throwing a
 * Refusal.
 */
import { type Calls, Refusal } from '../api/call'
import { showOnPhone } from '../outside/phone'
import { checkSmsCode } from '../sign-in/codes'
import { levelOf } from './levels'
import { hobbies, ownProfileOf, profileOf } from './profile'
import type { User } from './records'
import { accountOf } from './rules'
import { briefOf } from './views'

/**
 * Text fields only, since the update loop assigns input.text to each. Numeric ones such as gender
 * are handled apart. The satisfies clause makes the compiler reject a name that User lacks.
 */
const editableFields = [
  'nickname',
  'signature',
  'birthday',
  'school',
  'avatar',
  'hobbies',
  'hometown_code',
  'audio_url',
] as const satisfies (keyof User)[]

export const profileCalls: Calls = {
  'GET /user/userinfo': ({ world, user, account }) => ownProfileOf(world, user, account),

  'GET /user/levelInfo': ({ world, user }) => levelOf(world, user),

  'GET /user/hobbyList': ({ world }) => ({
    list: hobbies.map(([name, emblem], place) => ({
      id: place + 1,
      name,
      icon: `${world.origin}/images/emblem/${emblem}-hobby.svg`,
    })),
  }),

  'POST /user/updateInfo': ({ input, user, account }) => {
    // Stands before the loop, so that an empty nickname is refused before anything has changed. A
    // request without a nickname passes.
    if (input.has('nickname') && !input.text('nickname')) throw new Refusal('昵称不能为空')
    for (const field of editableFields) if (input.has(field)) user[field] = input.text(field)
    // A new voice line starts its audit again at 0, and profileOf hides it from viewers until the
    // status is 2.
    if (input.has('audio_url')) {
      Object.assign(account, { audio_audit_status: 0, audio_audit_error: '' })
    }
    if (input.has('gender')) user.gender = input.number('gender')
    if (input.has('emotion_status')) user.emotion_status = input.number('emotion_status')
  },

  'POST /user/setOnlineMode': ({ input, account }) => {
    account.online_mode = input.number('mode')
  },

  'POST /user/setCover': ({ input, user, account }) => {
    const chosen = account.photos.find(({ url }) => url === input.text('url'))
    // An address that isn't in the caller's own album leaves chosen undefined, which is refused
    // here as well.
    if (chosen?.audit_status !== 2) throw new Refusal('仅审核通过的照片可设为封面')
    user.cover = chosen.url
  },

  'GET /user/info': ({ world, input, user }) => profileOf(world, input.number('id'), user),

  'GET /user/search': ({ world, input }) => {
    const keyword = input.text('keyword') || input.text('keywords')
    // A nickname matches by any part, the two ids only as a whole: "10001" finds that uid, "1000"
    // doesn't. An empty keyword is part of every nickname and so finds everybody.
    const found = [...world.users.values()].filter(
      ({ nickname, custom_id, uid }) =>
        nickname.includes(keyword) || custom_id === keyword || String(uid) === keyword,
    )
    return input.page(found.map(({ uid }) => briefOf(world, uid)))
  },

  'GET /user/photos': ({ world, input }) =>
    input.page(
      accountOf(world, input.number('id')).photos.filter(({ audit_status }) => audit_status === 2),
    ),

  'GET /user/userPhotos': ({ input, account }) => input.page(account.photos),

  'POST /user/userPhotos': ({ world, input, account }) => {
    const url = input.text('url')
    // The newest photo comes first. With status 0 it shows in the owner's list but not yet in "GET
    // /user/photos".
    account.photos.unshift({ id: ++world.lastId, url, audit_status: 0, audit_error: '' })
  },

  'DELETE /user/userPhotos': ({ input, account }) => {
    const ids = input.ids('ids')
    account.photos = account.photos.filter(({ id }) => !ids.includes(id))
  },

  'GET /user/inviteLink': ({ world, user }) => ({
    invitation_code: `LM${user.uid}`,
    link: `${world.origin}/pages/invite?code=LM${user.uid}`,
  }),

  'POST /user/bindInvite': ({ world, input, user, account }) => {
    const code = input.text('invite_code')
    // "lm10002" gives 10002. A code of another form gives NaN, which is no user's key, so it is
    // refused as unknown.
    const inviter = Number(/^LM(\d+)$/i.exec(code)?.[1])
    if (!world.users.has(inviter)) throw new Refusal('邀请码不存在')
    if (inviter === user.uid) throw new Refusal('不能填写自己的邀请码')
    if (account.invited_by) throw new Refusal('你已经绑定过邀请码')
    // Any text here marks the account as bound, which is why a second code is refused.
    account.invited_by = code
  },

  'GET /user/faceAuth': ({ world, user }) => ({
    url: showOnPhone(world, `real-name?uid=${user.uid}`),
    expire_in: 300,
  }),

  'GET /user/realAuthStatus': ({ account: { auth_status } }) => ({ auth_status }),

  'POST /user/resetMobile': ({ world, input, account }) => {
    const mobile = input.text('mobile')
    // The caller's own account is searched too, so the present number also counts as taken.
    const isTaken = [...world.accounts.values()].some((other) => other.mobile === mobile)
    if (isTaken) throw new Refusal('该手机号已被使用')
    // The result isn't used: only an exception from this check keeps the number from being
    // changed.
    checkSmsCode(mobile, input.text('code'))
    Object.assign(account, { mobile, country_code: input.text('country_code') })
  },

  'POST /user/resetPwd': ({ input, account }) => {
    account.password = input.exact('password')
  },
}
