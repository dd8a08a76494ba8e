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
  relationship: oneOf(EmotionStatus, profile?.emotion_status) ?? EmotionStatus.SINGLE,
})

/** What is new in a profile; whatever else is being typed stays. */
export function changedFields(profile: UserInfo, former: UserInfo | null): Partial<BasicInfoForm> {
  const known = Object.values(toBasicInfoForm(former)).map(String)
  const fields = Object.entries(toBasicInfoForm(profile))
  return Object.fromEntries(fields.filter(([, value], place) => String(value) !== known[place]))
}

/** What is empty is left out, and the server keeps what it has. */
export const toChanges = (info: BasicInfoForm): UserInfoChanges => ({
  nickname: info.nickname.trim(),
  signature: info.signature.trim() || undefined,
  birthday: info.birthday || undefined,
  school: info.school.trim() || undefined,
  emotion_status: info.relationship,
  avatar: info.avatar.startsWith('http') ? info.avatar : undefined,
  gender: info.gender,
  hobbies: joinHobbyIds(info.hobbyIds),
  hometown_code: info.hometownCode || undefined,
})
