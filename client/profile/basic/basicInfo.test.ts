import { expect, test } from 'vitest'
import { changedFields, toBasicInfoForm, toChanges } from './basicInfo'

test('a profile that was only opened is saved as it is', () => {
  const stored = {
    avatar: 'https://pictures/a.png',
    nickname: '林间小鹿',
    gender: 2,
    birthday: '2000-05-18',
    signature: '求带飞',
    school: '江城大学',
    hobbies: '1,3',
    emotion_status: 2,
    hometown_code: '18,1801,180199,7',
  }
  expect(toChanges(toBasicInfoForm({ uid: 1, ...stored }))).toEqual(stored)
  expect(
    toChanges(toBasicInfoForm({ uid: 1, ...stored, hometown_code: '18，1801|180199/ 7' })),
  ).toEqual(stored)
})

test('what is empty isn’t sent, so the server keeps what it has', () => {
  const empty = { nickname: ' 小鹿 ', gender: 0, signature: ' ', school: '', emotion_status: 0 }
  const sent = JSON.stringify(toChanges(toBasicInfoForm({ uid: 1, ...empty })))
  expect(JSON.parse(sent)).toEqual({ nickname: '小鹿', emotion_status: 1 })
})

test('of a profile that is read again, only what is new gets into the form', () => {
  const former = { uid: 1, nickname: '小鹿', hobbies: '1,3', school: '江城大学' }
  const profile = { ...former, hobbies: '1', school: '' }
  expect(changedFields(profile, former)).toEqual({ hobbyIds: [1], school: '' })
})
