import { expect, test } from 'vitest'
import {
  examinerStatusLabel,
  filterExaminersByNickname,
  isExaminerOnline,
  sortExaminers,
} from './examiners'

test.each([
  ['2', true, '游戏中'],
  [1, true, '在线'],
  [5, true, '离线'],
  [0, false, '离线'],
  ['away', false, '离线'],
  [undefined, false, '离线'],
])('the status %o: online %s, shown as %s', (online_status, online, label) => {
  expect(isExaminerOnline({ online_status })).toBe(online)
  expect(examinerStatusLabel({ online_status })).toBe(label)
})

test('online examiners come first, each group by pinyin', () => {
  const examiners = [
    { nickname: '张三', online_status: 0 },
    { nickname: '周周', online_status: 1 },
    { nickname: '阿遥', online_status: 2 },
    { nickname: '白夜' },
  ]
  const before = [...examiners]
  expect(sortExaminers(examiners).map(({ nickname }) => nickname)).toEqual([
    '阿遥',
    '周周',
    '白夜',
    '张三',
  ])
  expect(examiners).toEqual(before)
  expect(sortExaminers(undefined)).toEqual([])
})

test.each([
  [' ', 3],
  ['LU', 1],
  ['x', 0],
])('the query "%s" finds %d examiners', (query, count) => {
  const examiners = [{ nickname: 'lulu' }, { nickname: '辰' }, {}]
  expect(filterExaminersByNickname(examiners, query)).toHaveLength(count)
})
