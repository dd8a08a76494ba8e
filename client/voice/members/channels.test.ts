import { expect, test } from 'vitest'
import { mapChannelGroups, resolveChannel } from './channels'

const groups = (...channels: object[]) =>
  mapChannelGroups([{ id: 1, name: '开黑', list: channels }])
const closed = { id: 30, room_id: 900, room_status: 0 }
const open = { id: 31, room_id: 901, room_status: 1 }
const reception = { id: 32, is_default: 1, type: '1' }

test.each([
  [
    { max_count: 0, room_max_count: 50 },
    { maxOnline: undefined, online: 0 },
  ],
  [
    { room_max_count: '50', online_count: 7 },
    { maxOnline: 50, online: 7 },
  ],
  [
    { type: 1, is_private: 1 },
    { kind: 'reception', locked: true, apiType: 1 },
  ],
  [
    { type: 2, is_private: '1' },
    { kind: 'voice', description: '加密语音频道', apiType: 2 },
  ],
])('the channel %j is read as %j', (record, channel) => {
  expect(groups({ id: 30, ...record })[0]?.channels[0]).toMatchObject({ id: '30', ...channel })
})

test.each([
  ['the default one', [closed, open, reception], undefined, '32'],
  ['the first with an open room', [closed, open], undefined, '31'],
  ['none', [closed, { id: 33 }], undefined, undefined],
  ['the one of that id', [open, closed], { id: '30', roomId: 901 }, '30'],
  ['the one of that room', [closed, open], { id: 'x', roomId: 901 }, '31'],
  ['a placeholder', [{ id: 33 }], { id: 'x', roomId: 0 }, 'x'],
])('the channel to enter is %s', (_, channels, target, id) => {
  expect(resolveChannel(groups(...channels), target)?.id).toBe(id)
})
