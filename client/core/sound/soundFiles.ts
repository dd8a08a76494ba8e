import {
  type MessageSoundId,
  messageSoundIds,
  type RoomJoinSoundId,
  roomJoinSoundIds,
} from '@/shared/settings/soundIds'

export const speakerTestSoundId = 'speaker-test'
export type SoundId = RoomJoinSoundId | MessageSoundId | typeof speakerTestSoundId

const folder = '../../../resources/sounds'
const addresses = import.meta.glob<string>('../../../resources/sounds/*.mp3', {
  eager: true,
  import: 'default',
  query: '?url',
})

export const soundFileName = (id: string) => `${id}.mp3`

/** Null for an id that names no shipped file. */
export const resolveSoundUrl = (id: string): string | null =>
  addresses[`${folder}/${soundFileName(id)}`] ?? null

export const getRoomJoinSoundOptions = () => toOptions(roomJoinSoundIds)
export const getMessageSoundOptions = () => toOptions(messageSoundIds)

const toOptions = <Id extends SoundId>(ids: readonly Id[]) =>
  ids.map((value, index) => ({ value, label: `音效 ${index + 1}` }))
