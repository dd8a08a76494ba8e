import type { UserInfo } from '@/client/core/api/userRecords'
import { joinHobbyIds, parseHobbyIds, type UserInfoChanges } from './basicInfoApi'
import { normalizeBirthday } from './birthday'
import { splitRegionCodes } from './hometown'

export const UserGender = { MALE: 1, FEMALE: 2 } as const
export const EmotionStatus = { SINGLE: 1, DATING: 2 } as const

const oneOf = <Value>(choices: Record<string, Value>, value: unknown): Value | undefined =>
  Object.values(choices).find((choice) => choice === value)

export type BasicInfoForm = ReturnType<typeof toBasicInfoForm>

/** What the form edits, as the server has it. */
export const toBasicInfoForm = (profile?: UserInfo | null) => ({
  avatar: profile?.avatar?.trim() ?? '',
  nickname: profile?.nickname ?? '',
  gender: oneOf(UserGender, profile?.gender),
  birthday: normalizeBirthday(profile?.birthday),
  signature: profile?.signature ?? '',
  hobbyIds: parseHobbyIds(profile?.hobbies),
  school: profile?.school ?? '',
  hometownCode: splitRegionCodes(profile?.hometown_code).join(','),
  relationship: oneOf(EmotionStatus, profile?.emotion_status),
})

/** Of a profile that is read again: what the user hasn't changed since the form `shown` before. */
export function untouchedFields(profile: UserInfo, form: BasicInfoForm, shown: BasicInfoForm) {
  const typed = Object.values(form).map(String)
  const known = Object.values(shown).map(String)
  const fields = Object.entries(toBasicInfoForm(profile))
  return Object.fromEntries(fields.filter((_, place) => typed[place] === known[place]))
}

const toRecord = (info: BasicInfoForm): UserInfoChanges => ({
  nickname: info.nickname.trim(),
  signature: info.signature.trim(),
  birthday: info.birthday,
  school: info.school.trim(),
  emotion_status: info.relationship,
  avatar: info.avatar.startsWith('http') ? info.avatar : undefined,
  gender: info.gender,
  hobbies: joinHobbyIds(info.hobbyIds),
  hometown_code: info.hometownCode,
})

/** Only what the user has changed: the rest may have been changed on another device. */
export function changesOf(form: BasicInfoForm, shown: BasicInfoForm): UserInfoChanges {
  const known = Object.values(toRecord(shown))
  const fields = Object.entries(toRecord(form))
  return Object.fromEntries(fields.filter(([, value], place) => value !== known[place]))
}
