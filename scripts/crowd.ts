import { accountOf } from '@/e2e/support/signIn'
import { issueUserSig, messagingAppId } from '@/standins/platform/credentials'
import { farEnd, type Guest } from '@/standins/platform/realtime/protocol'
import type { Platform } from '@/standins/platform/server'

const firstUid = 50_001

/**
 * Fills a voice channel with people and answers their names; the last of them sit on its stage, and
 * all of these talk unless told otherwise.
 */
export function crowdChannel(
  platform: Platform,
  channel: string,
  people: number,
  seated: number,
  talking = seated,
) {
  const { world } = platform
  const { uid: someone } = accountOf(platform, 'customer')
  const user = world.users.get(someone)
  const account = world.accounts.get(someone)
  const room = [...world.rooms.values()].find((one) => one.room_name === channel)
  if (!room || !user || !account) throw new Error(`Nobody can fill the channel ${channel}`)

  const uids = Array.from({ length: people }, (_, index) => firstUid + index)
  for (const uid of uids) {
    world.users.set(uid, { ...user, uid, im_user_id: `t_${uid}`, nickname: `成员 ${uid}` })
    world.accounts.set(uid, account)
    room.members.set(uid, '')
  }
  room.seats = uids.slice(-seated)

  const voices = room.seats.slice(0, talking).map((uid) => {
    const { user_id: userId, user_sig: userSig } = issueUserSig(`t_${uid}`)
    const voice = world.media.open(farEnd<Guest>(() => {}))
    voice.enter({
      sdkAppId: messagingAppId,
      userId,
      userSig,
      roomId: room.room_id,
      strRoomId: '',
      role: 20,
      instance: userId,
      streams: { audio: true, camera: false, screen: false },
      watched: [],
    })
    return voice
  })
  let moment = 0
  setInterval(() => {
    moment++
    // Everybody takes a breath now and then, and never all at once.
    for (const [index, voice] of voices.entries()) {
      voice.speak((moment + 3 * index) % 10 < 7 ? 20 + ((7 * moment + index) % 60) : 0)
    }
  }, 300)
  return uids.map((uid) => `成员 ${uid}`)
}
