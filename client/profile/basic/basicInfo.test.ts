import { expect, test } from 'vitest'
import { toBasicInfoForm, toChanges } from './basicInfo'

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

test('only what has been emptied is sent empty', () => {
  const empty = { nickname: ' 小鹿 ', gender: 0, signature: ' ', school: '', emotion_status: 0 }
  const form = toBasicInfoForm({ uid: 1, ...empty })
  const sent = { nickname: '小鹿', emotion_status: 1 }
  expect(toChanges(form, { uid: 1 })).toEqual(sent)
  const before = {
    uid: 1,
    signature: '求带飞',
    school: '江城大学',
    hobbies: '1',
    hometown_code: '18',
  }
  const emptied = { signature: '', school: '', hobbies: '', hometown_code: '' }
  expect(toChanges(form, before)).toEqual({ ...sent, ...emptied })
})
