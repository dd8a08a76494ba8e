import { expect, test } from 'vitest'
import { normalizeMicApplyEntry, normalizeMicState } from '@/client/core/api/voiceRecords'
import { dedupeMicEntries, filterMicApplications } from './micEntries'

const seatsOf = (...on_mic: object[]) => normalizeMicState({ on_mic }).on_mic

test.each([
  ['with and without a messaging id', [{ uid: 5 }, { uid: '5', im_user_id: 't_5' }], [5]],
  ['under another deployment’s id', [{ uid: 5 }, { im_user_id: 'dev_t_5' }], [5]],
  [
    'linked by a third entry',
    [{ uid: 5 }, { uid: 5, im_user_id: 'x' }, { im_user_id: 'x' }],
    [5, ''],
  ],
  ['with no id at all', [{ nickname: '小满' }, { nickname: '小满' }], ['', '']],
  ['next to somebody else', [{ uid: 6 }, { uid: 5 }, { uid: 6 }], [6, 5]],
])('somebody listed twice %s', (_how, entries, uids) => {
  expect(dedupeMicEntries(seatsOf(...entries)).map(({ uid }) => uid)).toEqual(uids)
})

test('whoever sits no longer asks for a seat, and nobody asks twice', () => {
  const applications = [5, { uid: 6 }, 't_6', { uid: 7, im_user_id: 't_7' }]
    .map(normalizeMicApplyEntry)
    .filter((entry) => entry !== undefined)
  const uidsOf = (state: Parameters<typeof filterMicApplications>[1]) =>
    filterMicApplications(applications, state).map(({ uid }) => uid)
  expect(uidsOf(null)).toEqual([5, 6, 7])
  expect(uidsOf({ on_mic: seatsOf({ im_user_id: 'dev_t_7' }) })).toEqual([5, 6])
})
