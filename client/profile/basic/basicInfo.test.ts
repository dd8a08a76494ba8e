import { expect, test } from 'vitest'
import { changesOf, toBasicInfoForm } from './basicInfo'

const stored = {
  uid: 1,
  avatar: 'https://pictures/a.png',
  nickname: '林间小鹿',
  gender: 2,
  birthday: '2000/5/18',
  signature: '求带飞',
  school: '江城大学',
  hobbies: '1,3',
  emotion_status: 2,
  hometown_code: '18，1801|180199/ 7',
}
const form = toBasicInfoForm(stored)

test.each([
  [{}, {}],
  [{ nickname: ' 小鹿 ' }, { nickname: '小鹿' }],
  [
    { hobbyIds: [3], relationship: 1 as const },
    { hobbies: '3', emotion_status: 1 },
  ],
  [
    { signature: ' ', school: '', hobbyIds: [], hometownCode: '' },
    { signature: '', school: '', hobbies: '', hometown_code: '' },
  ],
])('of a stored profile with %o only %o is sent', (typed, sent) =>
  expect(changesOf({ ...form, ...typed }, form)).toEqual(sent),
)
