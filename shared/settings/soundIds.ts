/**
 * Builds sound ids such as "enter-1" from a prefix and numbers, typed as exact texts, so that
 * schemas and types share one list.
 */
const numbered = <Prefix extends string, const Numbers extends readonly number[]>(
  prefix: Prefix,
  numbers: Numbers,
) => numbers.map((number) => `${prefix}-${number}`) as `${Prefix}-${Numbers[number]}`[]

export const roomJoinSoundIds = numbered('enter', [1, 2, 3, 4])
export const messageSoundIds = numbered(
  'message',
  [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15],
)

export type RoomJoinSoundId = (typeof roomJoinSoundIds)[number]
export type MessageSoundId = (typeof messageSoundIds)[number]
